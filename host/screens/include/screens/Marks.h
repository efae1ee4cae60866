#pragma once
#include "gui/AppBase.h"
#include "job/Points.h"
#include "measure/TblMeasurement.h"

namespace ABL {
// For a station setup. The office may have put the marks into the data job. This one goes into the measuring job, which
// has the station. Where `own`, its point there, lies elsewhere, corrected since or only measured here, the user says
// which place counts. Returns the id that the mark has here: another one beside a detail point.
StringC TakeFromDataJob(const StringC& id, const ODM::DbTechnicalPointRefC& own);

// When the office has this mark in another coordinate system: it is in the list, but not taken.
void TellOtherSystem(const StringC& id);
// Of a job that the user has named. False: it has another coordinate system, and he does not want its places unchanged.
bool MayUsePlacesOf(ODM::DbDatabaseC&);
// Of the job with the design, which is used all the same. Null: there is none.
void TellOtherSystemOf(ODM::DbDatabaseC* design);

// Another point than the one named, or a wrong station, shows in the distance; the user decides. `distance` is that of
// the coordinates, `measured` NaN where only the direction was taken.
bool IsBacksightSeen(const StringC& id, double distance, double measured);

// The same where only the direction `seen` was taken, as the instrument has it until then. The same setup is
// often repeated just for a wrong instrument height or coordinate, while the telescope points elsewhere. It may also
// have been turned since `sight`, which measured the distance to the backsight.
bool IsBacksightAimedAt(const StringC& station, const StringC& id, double azimuth, double distance, double seen,
                        const SDI::TPSMeasDataC& sight);

// The same for its height: one of the two that were typed may be wrong. `tooHigh` is NaN where it has none.
bool AreHeightsRight(const StringC& id, double tooHigh, double instrument, double reflector);

// How far the backsight was measured from its coordinates: a mistyped instrument height shows there.
void TellStationSet(const StringC& station, const StringC& backsight, double off, double tooHigh);

void TakePole(const TPI::MeasConfigC&);  // measures with its prism and height from now on
// The same for a sight that is being taken, too. An app in front of it keeps its own.
void TakePole(TBL::MeasurementC&, const TPI::MeasConfigC&);

// The prism and height that the survey had before a setup or a check. The known point may have had its own, or have
// been seen by the pole that is used from now on: only the user knows, also when he just goes back. A listener of its
// screen: a prism that he chooses in an app above is the pole's, and so is a height that he types there.
class FormerPoleC : public GUI::ActivateListenerI {
 public:
  FormerPoleC() { m_former.Get(); }  // also while the instrument is being switched on
  // True: whatever he says, the page can close. `sights`: to the marks, the newest last.
  bool AskFor(const std::vector<SDI::TPSMeasDataC>& sights = {}) const;
  bool IsInUse() const;  // nothing to ask
  void OnActivated() override;
  void OnDeactivated() override;

 private:
  TPI::MeasConfigC m_former, m_covered;
};
}
