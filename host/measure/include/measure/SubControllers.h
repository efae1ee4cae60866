#pragma once
#include "base/Std.h"
#include "measure/TblMeasurement.h"
#include "gui/StandardDialog.h"

namespace TBL {
class PositTelescopeControllerC : public GUI::ControllerC { public: PositTelescopeControllerC(); void SetAngles(double hz, double v); void SetHz(double hz);  // V stays
                                  OBS::SubjectC& GetFinishedSubject(); };        // (result, 0); reusable: activate again
class ChangeFaceControllerC : public GUI::ControllerC { public: void SetAutoClose(bool); };
class PrismSearchC { public: explicit PrismSearchC(int kind); int Stop(int& answer); };   // one search run
class PrismSearchControllerBaseC : public GUI::ControllerC {
protected: virtual void OnSearchOperationEvent(int event, int value); };         // HOOK: OE_Start, then exactly one of success, fail, stop
class PrismSearchControllerC : public PrismSearchControllerBaseC { public: explicit PrismSearchControllerC(int kind);
  void SetOperation(PrismSearchC*);           // instead of one of its own; not owned
  void OnControllerActivated() override; };   // starts a run; closes itself after the event
class PrismScanControllerC : public GUI::ControllerC { public: explicit PrismScanControllerC(int bands); void ShowMap(bool); void StoreImages(bool); };
class DistAvgDlgC : public GUI::StandardDialogC { public: explicit DistAvgDlgC(SurveyModelC*); };  // count, mean, spread, live
class MeasurePlumbmetryC { public: bool SetPlummetIntensity(int percent); int StartPlumbmetryMeasurement();  // RC_OK; answer comes as message
  OBS::SubjectC& GetSubject(); };             // posts BSS::TSK::MsgObjectT<ATH::PlumbmetryMsgT>: int GetHeight(double&), uint16_t GetErrorCode()
class ContinuousMeasurementCrossApps { public: explicit ContinuousMeasurementCrossApps(MeasurementC*);
  bool HasSharedTracking() const; bool Start(); void Stop(); OBS::SubjectC& GetSubject(); };   // no IsActive(): controllers that inherit this have one
}
