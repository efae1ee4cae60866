#pragma once

namespace TPI {
// While one lives, corrections come into force for the moment only: after a cut the instrument has those from before.
// Its end keeps nothing; the next CorrectionsC::Activate does.
class CorrectionsTrialC {
 public:
  CorrectionsTrialC();
  ~CorrectionsTrialC();
  CorrectionsTrialC(const CorrectionsTrialC&) = delete;
  CorrectionsTrialC& operator=(const CorrectionsTrialC&) = delete;
};
}
