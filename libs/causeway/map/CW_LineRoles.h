#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "map/MapCtrl.h"

namespace CW {
// The lines that a set-out works on, in plan: marked in the design, each with its direction. Where it works on single
// lines they have colours of their own, and the user taps another one to give it a role.
class LineRolesC {
 public:
  LineRolesC(GSV::GeospatialViewCtrlC&, GSV::AppDataManagerI& planItems);
  static constexpr const char *CENTRELINE_COLOUR = "#78BF4D", *WORKING_LINE_COLOUR = "#F7931E";
  static bool IsLineSetout();       // the working line belongs to a centreline
  static bool IsLocalLineSetout();  // it is its own centreline
  void Draw();
  void OnItemTapped(int id, GSV::ObjectTypeT);
  void TapLine(const ElementIdentityC&);  // not valid: none
  const ElementIdentityC& GetTappedLine() const { return m_tapped; }
  void ForgetTappedLine() { m_tapped = {}; }

  // The tapped line takes the role. False: it can't, and the user knows why
  bool SetTappedAsCentreline();
  bool SetTappedAsWorkingLine();

 private:
  struct DrawnS {
    ElementIdentityC line;
    int item = -1;
    Ptr<RCL::StringlineC> shape;
  };
  void MarkLines();
  bool DrawLine(DrawnS&, const ElementIdentityC&, const char* colour, bool hasArrow);  // false: it is there already
  void HideDrawnLines();
  bool SetWorkingLine(const ElementIdentityC&);
  GSV::UniqueObjectIdT GetObject(const ElementIdentityC&) const;
  GSV::GeospatialViewCtrlC& m_map;
  GSV::AppDataManagerI& m_items;
  ElementIdentityC m_tapped;
  DrawnS m_centreline, m_workingLine, m_secondLine;
  std::vector<DrawnS> m_marked;  // with their arrows
};

// After another line carries the chainage: the target stays at its place, or goes where the instrument stands.
// `former`: GetTargetSection of before
GMP::LineC GetTargetSection();  // empty: there is no target
void MoveTarget(const GMP::LineC& former);
}
