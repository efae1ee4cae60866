#include "causeway/tunnel/CWT_Profiles.h"

#include "causeway/config/CW_Config.h"
#include "causeway/setout/CW_Items.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "causeway/tunnel/CWT_TunnelCalc.h"
#include "causeway/tunnel/CWT_TunnelSetout.h"
#include "geometry/Mat.h"

namespace CWT {
ProfilesContainerC::ProfilesContainerC()
    : m_defined(MakePtr<CW::CrossSectionC>()),
      m_shifted(MakePtr<CW::CrossSectionC>()),
      m_measured(MakePtr<CW::CrossSectionC>()) {}

void ProfilesContainerC::AddProfile(const Ptr<ProfileInfoC>& profile) {
  if (profile) m_profiles.push_back(profile);
}
bool ProfilesContainerC::SetCurrentProfile(size_t i) {
  if (i >= m_profiles.size()) return false;
  m_current = i;
  return true;
}
Ptr<ProfileInfoC> ProfilesContainerC::GetCurrentProfile() const {
  return m_current < m_profiles.size() ? m_profiles[m_current] : nullptr;
}

bool ProfilesContainerC::UpdateCurrentProfile() {
  m_measured->SetEmpty();
  const auto profile = GetCurrentProfile();
  const CW::ObjectWizardModelC* task = CW::ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  const auto layer = task ? PtrCast<TunnelLayerC>(task->GetSelectedLayer()) : nullptr;
  const auto axis = layer ? layer->GetCentreline() : nullptr;
  RCL::DoubleC distance, axisHeight;
  if (!profile || !axis || !axis->GetDistance(profile->Chainage, distance) ||
      !layer->CutLayerWithShift(profile->Chainage, profile->ShfTun, *m_defined, *m_shifted) ||
      layer->GetSectionReferenceHeight(*m_defined, axisHeight) != TS_Ok) {
    return false;
  }
  CompareWithDesign(*profile, *layer, layer->GetRotation(distance.GetDbl()));
  FillMeasured(*profile, axisHeight);

  // The moved design stands beside the one that was cut
  const SectionT source = m_shifted->GetEdgeCount() > 0 ? m_shifted : m_defined;
  const bool isMoved = profile->ShfHor != 0 || profile->ShfVer != 0 || profile->ShfTun != 0;
  Ptr<RCL::SectionEdgeC> edge;
  for (size_t i = 0; isMoved && source->GetEdge(i, edge); ++i) {
    auto* made = static_cast<CW::CrossSectionEdgeC*>(edge.Get());
    const auto moved = [&](const Ptr<RCL::SectionNodeC>& end) {
      return MakePtr<CW::CrossSectionNodeC>(end->GetOffset() + profile->ShfHor, end->GetHeight() + profile->ShfVer,
                                            CW::USE_Profile);
    };
    m_defined->AddAdditionalEdge(MakePtr<CW::CrossSectionEdgeC>(moved(edge->GetFromNode()), moved(edge->GetToNode()),
                                                                CW::USE_Profile, made->GetRadius()));
    made->SetUsageType(CW::USE_Plain);
  }

  if (m_shown != profile || m_shownChainage != profile->Chainage) m_subject.Notify(CW::EV_ProfileChanged);
  m_shown = profile, m_shownChainage = profile->Chainage;
  return true;
}

void ProfilesContainerC::CompareWithDesign(const ProfileInfoC& profile, const TunnelLayerC& layer,
                                           const RCL::DoubleC& rotation) const {
  const TunnelCalcC calc(m_shifted->GetEdgeCount() > 0 ? *m_shifted : *m_defined, layer, rotation);
  ProfileFrameC frame;
  const bool hasFrame = ProfileFrameC::Create(layer, profile.Chainage, frame);
  for (const auto& point : profile.Points) {
    for (RCL::DoubleC* value : {&point->ProfileOffset, &point->DesignX, &point->DesignY}) value->SetInvalid();
    point->DesignPoint.SetEmpty();
    TunnelCalcC::FootS foot;
    if (!point->X.IsValid() || !point->Y.IsValid() ||
        calc.ProjectPoint(point->X.GetDbl() - profile.ShfHor, point->Y.GetDbl() - profile.ShfVer, foot) != TS_Ok) {
      continue;
    }
    point->ProfileOffset = foot.offset;
    point->DesignX = foot.x + profile.ShfHor, point->DesignY = foot.y + profile.ShfVer;
    if (hasFrame) point->DesignPoint = frame.ToSpace(point->DesignX.GetDbl(), point->DesignY.GetDbl());
  }
}

void ProfilesContainerC::FillMeasured(ProfileInfoC& profile, const RCL::DoubleC& axisHeight) {
  double sumX = 0, sumY = 0, count = 0;
  const auto isPlaced = [](const MeasuredPointC& point) { return point.X.IsValid() && point.Y.IsValid(); };
  for (const auto& point : profile.Points)
    if (isPlaced(*point)) sumX += point->X.GetDbl(), sumY += point->Y.GetDbl(), ++count;
  for (const auto& point : profile.Points) {
    point->Angle.SetInvalid();
    if (!isPlaced(*point)) continue;
    double angle =
        std::atan2(point->Y.GetDbl() - sumY / count, point->X.GetDbl() - sumX / count) + std::numbers::pi / 2;
    MAT::AdjustAngle(angle);
    point->Angle = angle;
  }
  const auto rank = [](const Ptr<MeasuredPointC>& point) {
    return point->Angle.IsValid() ? point->Angle.GetDbl() : -1;
  };
  std::stable_sort(profile.Points.begin(), profile.Points.end(),
                   [&](const auto& a, const auto& b) { return rank(a) > rank(b); });
  for (uint32_t i = 0; i < profile.Points.size(); ++i) {
    const MeasuredPointC& point = *profile.Points[i];
    if (!isPlaced(point)) continue;
    auto node = MakePtr<CW::CrossSectionNodeC>(point.Name.c_str(), point.Id, i, point.X, axisHeight + point.Y, nullptr);
    node->SetUsageType(CW::USE_Plain), node->SetSourceData(CW::SRC_MeasJob, nullptr);
    m_measured->AddNode(node);
  }
  m_measured->CreateEdges();
  if (Ptr<RCL::SectionNodeC> first; m_measured->GetNode(0, first))
    m_measured->SelectNode({first->GetId(), CW::SRC_MeasJob, nullptr});
}
}
