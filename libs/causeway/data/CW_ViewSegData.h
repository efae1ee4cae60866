#pragma once
#include "base/Std.h"
#include "causeway/data/CW_ViewDataPages.h"

namespace CW {
// The elements of one line, in plan and in the profile, with both ends of the one at a chainage; the user steps from
// one to the next. Gaps are elements too, and so is the way to a profile that begins later or ends before its line.
class ViewSegDataModelC : public GUI::ModelC {
 public:
  struct EndS {
    RCL::ChainageC chainage;  // of the layer
    GMP::Point3DC point;      // NaN: not known
    RCL::DoubleC direction;   // azimuth, in the profile a zenith angle
    RCL::DoubleC radius;
    int type = RCL::ET_Undefined;
  };

  explicit ViewSegDataModelC(const ViewDataModelC&);  // the selected line, at the chainage that is looked at
  const StringC& GetStringlineName() const;           // empty: there is no line
  RCL::ExtStatusT GetExtStatus(RCL::AlignmentT) const;
  EndS GetSegmentEnd(RCL::AlignmentT, bool start) const;
  bool HasNextSegment(RCL::AlignmentT) const;
  bool HasPrevSegment(RCL::AlignmentT) const;
  bool NextSegment(RCL::AlignmentT);  // false: that was the last one
  bool PrevSegment(RCL::AlignmentT);

 private:
  struct SegmentS {
    RCL::ExtStatusT status = RCL::EXT_Invalid;  // there is none: a line without heights
    double from = 0, to = 0;
  };
  SegmentS FindSegment(RCL::AlignmentT, double distance) const;
  RCL::ChainageC GetChainageAt(double distance, const GMP::Point3DC&) const;
  Ptr<RoadLayerC> m_layer;
  Ptr<RCL::StringlineC> m_line;
  std::array<SegmentS, 2> m_segments;  // where the user is
};

// One end of the current element; F2 and F3 step, F4 shows the other end.
class ViewSegDataDialogC : public GUI::StandardDialogC {
 public:
  ViewSegDataDialogC(const Ptr<ViewSegDataModelC>&, const ViewDataModelC&, RCL::AlignmentT);
  void RefreshControls() override;
  void OnShow() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;

 private:
  Ptr<ViewSegDataModelC> m_model;
  const ViewDataModelC& m_view;
  RCL::AlignmentT m_alignment;
  bool m_showsStart = true;
  GUI::ComboLineCtrlC *m_lineName, *m_chainage, *m_tangent, *m_radius, *m_type;
  PlaceLinesS m_place;
};

// Both alignments side by side. It opens on the one that was looked at last.
class ViewSegDataControllerC : public GUI::ControllerC {
 public:
  explicit ViewSegDataControllerC(const ViewDataModelC&);  // outlives it
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;

 private:
  GUI::TabbedDialogC* m_pages;
};
}
