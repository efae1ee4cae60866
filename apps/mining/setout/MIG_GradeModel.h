#pragma once
#include "gtk/GTK_BaseLine.h"
#include "gui/Controller.h"
#include "gui/Model.h"
#include "setup/MIG_SetupModel.h"

namespace MIG {
// The slope of a drive, and where the last shot lies against it. Metres, radians. Angles 4 and 5 are zenith angles, as
// their lines want them.
class GradeModelC : public GUI::GModelC {
 public:
  enum ItemT {
    // ---- as defined
    MI_DefUseManualGrade = 1,
    MI_DefUseDefChainage,
    MI_DefGradeAngle,
    MI_DefGradePercent,
    MI_DefGradeVH,
    MI_DefGradeDirection,
    MI_DefGradeHgtShf,
    MI_DefChainage,
    MI_DefChainageInc,
    MI_DefGradeHgt,
    // ---- of the last shot
    MI_ActHgtDif,
    MI_ActChainage,
    MI_ActOffset,
    MI_ActDeltaChainage,
    MI_ActGradeHgt,
    MI_ActGradeAngle,
    MI_ActGradeVH
  };
  enum DirectionT { GD_Positive = 1, GD_Negative = 2 };

  GradeModelC();
  void Reset(bool actualOnly);
  double GetNumber(int item) const;  // NaN: empty
  bool IsOn(int item) const;

  // ---- The slope

  void SetDefinedGrade(double angle, bool manual);  // signed; keeps items 3 to 6 in step
  void TakeGrade(int item);                         // after the user changed 3, 4 or 5: the other two follow
  double GetSignedGrade() const, GetShift() const;

  // ---- The line of the drive: in plan from the peg, with the heights of the slope

  bool SetLine(const SetupT&);
  const GTK::BaseLineC& GetLine() const { return m_line; }
  GMP::Point3DC GetTarget() const;  // on it, at the chosen chainage; empty without one
  void MoveChainage(int steps);
  // False: there is no line. The items of the last shot are empty then.
  bool Calculate(const GMP::Point3DC& measured);
  // Where to aim next: the slope above or below the shot; with a chosen chainage the slope there, as far off the line
  // as the shot was.
  bool GetNextAim(GMP::Point3DC&) const;
  double GetDistanceToGoal() const;  // of the shot; NaN: not known

 private:
  void SetNumber(int item, double);  // NaN: empty
  void UpdateTarget();
  GTK::BaseLineC m_line;
  GMP::Point3DC m_measured;
};

// The page that defines it. standard: the slope when the user enters none. next: the screen that works with it, made
// anew each time; null leaves the user on the page. Without next the slope is that of a new peg, has no chainages, and
// the page closes with EC_KEY_CONT.
using NextScreenT = std::function<std::unique_ptr<GUI::ControllerC>()>;
std::unique_ptr<GUI::ControllerC> MakeGradeDefineController(Ptr<GradeModelC>, double standard, NextScreenT next = {});
}
