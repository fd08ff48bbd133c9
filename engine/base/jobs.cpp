/*
 * Keeps jobs sorted by due time, then by the order in which they were added.
 */
#include "engine/base/jobs.h"

namespace hearthvale {

void Jobs::after(double seconds, std::function<void()> job) {
    jobs_.emplace(std::pair{clock_.later(seconds), ++count_}, std::move(job));
}

void Jobs::run_due() {
    while (!jobs_.empty() && jobs_.begin()->first.first <= clock_.now()) {
        // Taken out before it is called, so the job itself may add others.
        const auto job = jobs_.extract(jobs_.begin());
        job.mapped()();
    }
}

}  // namespace hearthvale
