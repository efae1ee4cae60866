#include "sections/SAU_SectionsCommand.h"

#include "SAU_Texts.h"
#include "calculation/SAU_Vector.h"
#include "gui/Message.h"
#include "primitives/SAU_Cylinder.h"

namespace SAU {
namespace {
enum MessageT { MSG_NoMesh = 8009 };
}

SectionsCommand::SectionsCommand(const AppModel& model, SectionsModel& sections)
    : m_model(model), m_sections(sections) {}

bool SectionsCommand::MakeSurface() {
  if (m_sections.Compared) return true;
  const auto rules = m_model.GetRules();
  std::vector<Point> points;
  for (const VectorPointCloud* cloud : {m_model.GetComparedCloud(), m_model.GetSurveyCloud()}) {
    if (!cloud || !cloud->IsCalculated()) continue;
    const auto deviations = cloud->GetScalars(ProjectionData::S_Distance);
    for (size_t i = 0; i < deviations.size(); ++i) {
      if (rules.IsWithin(deviations[i])) points.push_back(cloud->GetPoints()[i]);
    }
  }
  const auto surface = std::make_shared<Surface>(std::move(points));
  Point from, to;
  if (const auto* solid = dynamic_cast<const RoundSolid*>(m_model.GetReference().get());
      solid && solid->GetAxis(from, to))
    surface->SetAxis(from, to);
  PrepareResultT result = PR_Failed;
  {
    GUIEx::ProgressDialog progress;
    progress.SetCaption(Text(L_SAU_CALC_MESHING));
    progress.ShowCancelKey();
    result = surface->Prepare(m_model.GetConfigModel()->GetMeshSettings(), &progress);
  }
  if (result == PR_Ready) {
    m_sections.Compared = surface;
    return true;
  }
  if (result != PR_Cancelled)
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_NoMesh,
                     Text(result == PR_NoMemory ? M_SAU_ERR_MESHER_MEMORY_LIMIT : M_SAU_CALC_SURFACE_EMPTY));
  return false;
}

double SectionsCommand::GetReach() const {
  constexpr double widest = 500;
  if (m_sections.Line) return m_model.GetConfigModel()->GetReal(AppConfigModel::MI_WorkingCorridor) / 2;
  const auto* solid = dynamic_cast<const RoundSolid*>(m_model.GetReference().get());
  Point from, to;
  if (!solid || !solid->GetAxis(from, to)) return widest;
  return m_model.GetRules().high + std::max(solid->GetRadiusAt(0), solid->GetRadiusAt(Length(to - from)));
}

bool SectionsCommand::Execute() {
  const auto range = m_sections.GetRange();
  if (!QTN_ASSERT(m_model.GetReference() && m_sections.HasAxis() && range) || !MakeSurface()) return false;
  double interval = 0;
  bool removeEmpty = true;
  m_sections.GetItemVal(MI_SecInterval, interval);
  m_sections.GetItemVal(MI_SecRemoveEmpty, removeEmpty);
  const std::vector<double> stations = GetStations(range->from, range->to, interval);
  GUIEx::ProgressDialog dialog;
  dialog.SetCaption(Text(L_SAU_GENERATING_SECTIONS));
  dialog.ShowCancelKey();
  GUIEx::ProgressManager progress(&dialog);
  progress.SetMaximum(stations.size());
  std::vector<std::shared_ptr<Section>> made;
  const double reach = GetReach();
  const QTN::BoxS box = m_sections.Compared->GetBox();
  int source = 0;
  const bool isSloping = m_model.GetItemVal(MI_ReferenceSource, source) && source == RS_TunnelLayer &&
                         m_model.GetConfigModel()->AreProfilesTilted();
  for (const double station : stations) {
    if (!progress.Increment()) return false;
    const auto place = m_sections.GetPlace(station, isSloping);
    if (!place) continue;
    const auto section = std::make_shared<Section>(*place);
    if (std::isnan(section->origin.z)) section->origin.z = (box.low.z + box.high.z) / 2;  // a line without heights
    Fill(*section, reach);
    if (!removeEmpty || section->cloud.GetPointCount() > 0) made.push_back(section);
  }
  m_sections.Sections = std::move(made);
  return true;
}

void SectionsCommand::Fill(Section& section, double reach) const {
  section.reference = m_model.GetReference()->GetSection(section.origin, section.normal, reach);
  if (!section.reference) return;
  const auto rules = m_model.GetRules();
  std::vector<ProjectionData> projections;
  for (auto& chain : m_sections.Compared->Cut(section.origin, section.normal)) {
    std::vector<Point> line;
    const auto endLine = [&] {
      if (line.size() > 1) section.lines.push_back(std::move(line));
      line.clear();
    };
    for (size_t i = 0; i < chain.size(); ++i) {
      const ProjectionData data = section.Project(chain[i], rules);
      if (Length(chain[i] - section.origin) > reach || !rules.IsWithin(data[ProjectionData::S_Distance])) {
        endLine();
        continue;
      }
      line.push_back(chain[i]);
      const bool isFirstAgain = i > 0 && i + 1 == chain.size() && Length(chain[i] - chain[0]) == 0;
      if (isFirstAgain) continue;
      section.cloud.AddPoint(chain[i]);
      projections.push_back(data);
    }
    endLine();
  }
  section.cloud.PrepareScalars(SCALARS_Projection | SCALARS_Chainage);
  for (size_t i = 0; i < projections.size(); ++i) section.cloud.SetProjection(i, projections[i]);
}
}
