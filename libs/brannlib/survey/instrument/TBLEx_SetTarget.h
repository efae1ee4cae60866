#pragma once
#include "measure/TblMeasurement.h"

namespace TBLEx {
// What it takes to measure a target again as it was measured the first time.
struct SetTargetT {
  StringC Id = {};
  TPI::MeasConfigC Config = {};  // a default one changes nothing
  SDI::TargetOffsetC Offset = {};
  // As read in face I, radians. Hz NaN: the user aims. V NaN: the telescope keeps its height.
  double Hz = NAN, V = NAN;
};

// Of the sight measured last, whether it was stored or not.
SetTargetT TakeTarget(TBL::MeasurementC&);

enum SightHowT {
  SH_Turn,      // turns only; the user measures
  SH_Measure,   // aims, measures, calls Store()
  SH_BothFaces  // measures in this face and in the other one; Store() gets the mean
};

enum SightStartT {
  SS_Busy,     // nothing started: something is being measured, or the instrument is not ready (the user knows why)
  SS_Started,  // ends in OnTargetPointMeasFinished
  SS_ByHand    // it has no motors, or no direction and is in that face already: the user aims and measures
};

// Id, settings and offset of the target are in force afterwards. Without a direction the telescope goes to the face
// first when it has to (SS_Started); call it again when that has ended. unattended: nobody is asked or told anything,
// and an id that exists gets one more measurement.
SightStartT StartSight(TBL::MeasurementC&, const SetTargetT&, int face, SightHowT, bool unattended = false);

// For a key that measures. False: the telescope turns there first; where it has no motors, tell asks the user to.
bool IsInFace(TBL::MeasurementC&, int face, const std::function<void()>& tell);
}
