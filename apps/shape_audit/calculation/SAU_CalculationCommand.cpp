#include "calculation/SAU_CalculationCommand.h"

#include "SAU_Texts.h"
#include "brannlib/run/UTLEx_Space.h"
#include "layers/SAU_TunnelLayer.h"
#include "model/SAU_Messages.h"

namespace SAU {
namespace {
enum MessageT { MSG_MeshAgain = 8003, MSG_NoMemory = 8006, MSG_NoMesh = 8009, MSG_TooLong = 8017 };
}

void ProgressStateC::OnProgress(double part) {
  if (!m_progress) return;
  m_progress->UpdateProgress(float(100 * part));
  if (m_progress->IsAborted()) Cancel();
}

CalculationCommand::CalculationCommand(AppModel& model) : m_model(model) {}

bool CalculationCommand::Execute() {
  if (!QTN_ASSERT(m_model.GetReference()) || !PrepareReference()) return false;
  UTLEx::CmdCheckFreeMemory memory("SAU_ShapeAudit");
  memory.Execute();
  const bool isDone = std::ranges::all_of(m_model.GetClouds(), [this](VectorPointCloud& cloud) {
    return cloud.GetPointCount() == 0 || cloud.IsCalculated() || Compute(cloud);
  });
  memory.ReportConsumed();
  return isDone;
}

bool CalculationCommand::PrepareReference() {
  ReferenceI& reference = *m_model.GetReference();
  const auto getSurface = [&reference] {
    const Mesh* const mesh = reference.GetMesh();
    return mesh ? mesh->GetSurface() : nullptr;
  };
  const auto former = getSurface();
  PrepareResultT result = PR_Failed;
  {
    GUIEx::ProgressDialog progress;
    progress.SetCaption(Text(L_SAU_CALC_MESHING));
    progress.ShowCancelKey();
    result = reference.Prepare(m_model.GetConfigModel()->GetMeshSettings(), &progress);
  }
  switch (result) {
    case PR_Ready:
      break;
    case PR_Cancelled:
      return false;
    case PR_TooLong:
      m_isTunnelTooLong = true;
      Warn(MSG_TooLong, Text(M_SAU_TUNNEL_JOB_TOO_BIG, TunnelLayer::MOST_TRIANGLES));
      return false;
    case PR_NoMemory:
      Warn(MSG_NoMesh, Text(M_SAU_ERR_MESHER_MEMORY_LIMIT));
      return false;
    default:
      Warn(MSG_NoMesh, Text(M_SAU_CALC_SURFACE_EMPTY));
      return false;
  }
  const uint32_t triangles = reference.GetTriangleCount();
  if (triangles == 0) return true;
  m_model.SetItemVal(MI_ReferenceTotalTriangles, triangles);
  if (getSurface() == former) return true;
  // A whole surface has nearly as many triangles as points, at least.
  const bool isInPieces = m_model.GetConfigModel()->GetMeshSettings().MeshMethod == MeshSettings::AllPoints &&
                          triangles + 2 < 0.9 * reference.GetPointCount();
  GUI::ShowInfo(Text(isInPieces ? I_SAU_IN_PIECES : I_SAU_TRIANGLE_COUNT, triangles));
  return true;
}

bool CalculationCommand::Compute(VectorPointCloud& cloud) {
  QTN::ResultT result = QTN::RC3_OutOfMemory;
  try {
    VectorPointCloud computed = cloud;
    computed.PrepareScalars(m_model.GetScalars());
    GUIEx::ProgressDialog progress;
    progress.SetCaption(Text(L_SAU_CALC_DISTANCES, uint32_t(cloud.GetPointCount())));
    progress.ShowCancelKey();
    ProgressStateC state(&progress);
    result = QTN::ComputeDeviations(
        *m_model.GetReference(), cloud.GetPoints(), m_model.GetRules(),
        [&](size_t i, const ProjectionData& data) { computed.SetProjection(i, data); }, &state);
    if (result == QTN::RC3_Ok) cloud = std::move(computed);
  } catch (const std::bad_alloc&) {
  }
  if (result == QTN::RC3_OutOfMemory) Warn(MSG_NoMemory, Text(M_SAU_ERR_NO_ENOUGH_RAM_FOR_CLOUD));
  const auto isUndefined = [](double distance) { return std::isnan(distance); };
  if (result == QTN::RC3_Ok && std::ranges::all_of(cloud.GetScalars(ProjectionData::S_Distance), isUndefined))
    GUI::ShowInfo(Text(M_SAU_NO_DEVIATION));
  return result == QTN::RC3_Ok;
}

FormerReference::FormerReference(AppModel& model)
    : m_model(model),
      m_reference(model.GetReference()),
      m_alignment(model.GetAlignment()),
      m_clouds(model.GetClouds()) {
  model.GetItemVal(MI_ReferenceName, m_name);
  model.GetItemVal(MI_ReferenceSource, m_source);
  model.GetItemVal(MI_ReferenceRoadLayerId, m_roadLayer);
  if (m_reference) m_putMeshBack = m_reference->KeepMesh();
}
void FormerReference::Restore() {
  if (m_putMeshBack) m_putMeshBack();
  m_model.SetReference(m_reference, m_name, ReferenceSourceT(m_source));
  m_model.SetAlignment(m_alignment);
  if (m_roadLayer > 0) m_model.SetItemVal(MI_ReferenceRoadLayerId, m_roadLayer);
  m_model.GetClouds() = std::move(m_clouds);
}

bool ApplySettings(AppModel& model, bool atOnce) {
  AppConfigModel& config = *model.GetConfigModel();
  if (config.GetChangedItems().empty()) return false;
  const auto reference = model.GetReference();
  const auto layer = std::dynamic_pointer_cast<CausewayLayer>(reference);
  const bool isMeshOld =
      config.HasChanged(AppConfigModel::MI_MeshMethod1, AppConfigModel::MI_FilterMinDistanceBetweenPoints) &&
      reference && reference->IsMeshOld(config.GetMeshSettings()) && GUI::Ask(MSG_MeshAgain, Text(M_SAU_RECALC_MESH));
  const bool isDesignOld =
      layer && config.HasChanged(AppConfigModel::MI_WorkingCorridor, AppConfigModel::MI_TunnelProfileType);
  if (isMeshOld || isDesignOld || config.GetChangedItems().contains(AppConfigModel::MI_InvertProjectionSign)) {
    std::optional<FormerReference> former;
    if (atOnce) former.emplace(model);
    if (isMeshOld) reference->ClearMesh();
    if (isDesignOld) layer->Apply(config);
    model.ClearDeviations();
    if (atOnce && !CalculationCommand(model).Execute()) {
      config.TakeBackChanges();
      if (isDesignOld) layer->Apply(config);
      former->Restore();
    }
  }
  model.UpdateStatistics();  // by the limits as they are now: tools may be open
  config.ClearChangedItems();
  config.GetConfigSubject().Notify(EV_ConfigApplied, 0);
  return true;
}
}
