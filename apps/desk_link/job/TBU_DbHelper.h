#pragma once
#include "TBU_Model.h"
#include "job/Application.h"
#include "job/Points.h"

namespace TBU {
// What Tabuloplan writes into the working job and reads from it. False: nothing was written.
struct DbHelperC {
  static StringC GetJobName();  // of the working job: no other one has it
  // The coordinates that the notice has brought; the others, and a code that it did not bring, stay. Measured positions
  // stay too: the point then has one of the desk beside them. What the user has measured elsewhere gets another id.
  static bool StorePoints(const std::vector<PointInfoC>&);
  static std::optional<PointInfoC> GetPoint(const StringC& name);  // with coordinates as Tabuloplan wants them
  // A point that Tabuloplan has measured, by the store of a survey. The user's own of that id gets another one.
  static bool StoreMeasured(StringC id, const std::function<bool()>& store);
  static bool RenamePoint(const StringC& from, const StringC& to);

  // All points of a project that is newer than the last import, or none. With a progress box that can be cancelled.
  // Those that came before the job had its projection lose their zone, wherever the user has put them, and with them
  // all that lies there.
  static bool ImportProjectPoints(const StringC& projectFile);

  // Tabuloplan writes the zone of the projection in front of the easting.
  static double AddZone(double easting);
  static double RemoveZone(double easting);
};

// A record in the job: which state of the project file was imported.
class DbJobAccessor : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override { return "DeskLink"; }
  double GetJobUpdate() const;  // 0: none yet
  void SetJobUpdate(double time) { SetNumber("_JobTabuloUpdate", time); }
};

// Puts the station into force that waits in the model. When it can't, this screen comes to the front.
void SetInstrumentSetup(DeskLinkModelC&);
}
