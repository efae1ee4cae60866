#include "primitives/SAU_ArcCommand.h"

#include "SAU_Texts.h"
#include "app/Helpers.h"
#include "geometry/Line.h"
#include "geometry/Mat.h"
#include "gui/ValueText.h"
#include "job/Features.h"

namespace SAU {
namespace {
enum MenuT { MENU_UseRadius = 770, MENU_UseCentre };

template <class LineT>
LineT* FindFocused(const std::vector<LineT*>& lines, size_t& index) {
  const auto found = std::find_if(lines.begin(), lines.end(), [](const LineT* line) { return line->HasFocus(); });
  if (found == lines.end()) return nullptr;
  index = size_t(found - lines.begin());
  return *found;
}

class ArcCommand : public ABL::TapMapCommandC {
 public:
  bool CanExecute() override { return FindArc(); }
  bool Execute() override { return FindArc() && Use(); }

 protected:
  virtual bool Use() = 0;
  Ptr<GMP::CircularArcC> m_arc;
  StringC m_line;
  ODM::DbDatabaseC* m_job = nullptr;

 private:
  bool FindArc() {  // the pressed one of a line that has several
    m_arc = {};
    double nearest = HUGE_VAL;
    for (const GSV::ItemT& item : GetGsv()->GetPressedItems()) {
      if (item.GetObjectType() != GSV::OT_Line && item.GetObjectType() != GSV::OT_Area) continue;
      const auto feature = item.GetDatabase()->Get<ODM::DbFeatureC>(item.GetUniqueId());
      const auto geometry = feature.IsValid() ? feature->GetGeometry() : Ptr<GMP::GeometryBaseC>();
      const auto* curve = dynamic_cast<const GMP::PolycurveC*>(geometry.Get());
      for (int i = 0; curve && i < curve->GetSegmentCount(); ++i) {
        Ptr<GMP::SegmentC> segment;
        curve->GetSegment(i, segment);
        double distance = 0;
        auto* arc = dynamic_cast<GMP::CircularArcC*>(segment.Get());
        if (!arc || arc->GetClosestDistance(GetTapPosition(), distance) != 0 || distance >= nearest) continue;
        nearest = distance;
        m_arc = Ptr<GMP::CircularArcC>(arc);
        m_line = feature->GetName();
        m_job = item.GetDatabase();
      }
    }
    return m_arc != nullptr;
  }
};

// Goes to the length that has the focus, else to that of the point that has it, else to the first one.
class UseRadiusCommand : public ArcCommand {
 public:
  UseRadiusCommand(const std::vector<ABL::DataManagementPointCtrlC*>& points,
                   const std::vector<GUI::ComboLineCtrlC*>& lengths)
      : m_points(points), m_lengths(lengths) {}

 private:
  bool Use() override {
    size_t index = 0;
    if (!FindFocused(m_lengths, index) && (!FindFocused(m_points, index) || index >= m_lengths.size())) index = 0;
    m_lengths[index]->GetDistanceInputCtrl()->SetValueStd(std::abs(m_arc->GetRadius()));
    m_lengths[index]->GetSubject().Notify(GUI::CE_EditEnd, m_lengths[index]->GetId());
    return true;
  }
  std::vector<ABL::DataManagementPointCtrlC*> m_points;
  std::vector<GUI::ComboLineCtrlC*> m_lengths;
};

// Makes the centre a point of the job, and taps it. One that is there already is taken.
class UseCentreCommand : public ArcCommand {
  bool Use() override {
    const GMP::Point3DC& centre = m_arc->GetCentrePoint();
    const double height = (m_arc->GetFromPoint()->GetZ() + m_arc->GetToPoint()->GetZ()) / 2;
    const bool hasHeight = !std::isnan(height);
    auto position = SDI::PositionC::InGrid(centre.GetY(), centre.GetX(), height);
    position.SetCoordinateClass(SDI::PositionC::CC_Estimated);
    position.SetCoordinateSubClass(hasHeight ? SDI::PositionC::CSC_User : SDI::PositionC::CSC_UserPlan);
    position.SetCoordinateSourcePos(SDI::PositionC::CSRC_Computed);
    position.SetCoordinateSourceHgt(hasHeight ? SDI::PositionC::CSRC_Computed : SDI::PositionC::CSRC_Null);
    const auto point = FindOrStore(position);
    if (point.IsNull()) return false;
    GSV::SelectionC& selection = *GetGsv()->GetSelection();
    selection.SelectPoint(m_job, point.GetUniqueId());
    selection.GetSubject().Notify(int(point.GetUniqueId()), GSV::OT_Point);
    return true;
  }

  // Two lines may begin with the same letters: a point of that name elsewhere is another centre.
  ODM::DbTechnicalPointRefC FindOrStore(const SDI::PositionC& position) {
    constexpr int beginning = 13;
    ODM::DbTechnicalPointRefC stored;
    ABL::WriteToJob(m_job, [&] {
      for (int i = 1; i < 100; ++i) {
        const StringC id = m_line.Left(i < 10 ? beginning : beginning - 1) +
                           (i == 1 ? StringC(L"_CT") : StringC::Formatted(L"_C%d", i));
        stored = m_job->FindTechnicalPoint(id, SDI::PositionC::CCF_All);
        if (stored.IsNull())
          stored = m_job->StoreMeasuredPoint({.pointId = id, .position = position, .time = GUI::GetActualTime()}).point;
        const SDI::PositionC& found = stored->GetPosition();
        constexpr double same = 0.0005;
        if (MAT::GetPlanDistance(found, position) < same && std::abs(found.GetOrd3() - position.GetOrd3()) < same)
          return true;
      }
      stored = {};
      return false;
    });
    return stored;
  }
};
}

void AddArcCommands(ABLEx::GsvTool& menu, const std::vector<ABL::DataManagementPointCtrlC*>& points,
                    const std::vector<GUI::ComboLineCtrlC*>& lengths) {
  menu.AddContextMenuCommand(std::make_unique<UseRadiusCommand>(points, lengths), Text(CM_SAU_USE_RADIUS),
                             MENU_UseRadius);
  menu.AddContextMenuCommand(std::make_unique<UseCentreCommand>(), Text(CM_SAU_USE_CENTER), MENU_UseCentre);
  menu.AddSeparator();
}
}
