#include "config/KNM_SensorConfig.h"

#include "base/Cpi.h"

namespace KNM {
namespace {
using HostT = STO::ConfigModelC;

// The values in their order: each call takes the next one, or leaves what holds.
class ReaderC {
 public:
  explicit ReaderC(CPI::ArchiveC& archive) : m_archive(archive) {}

  template <class ModelT, class ArgT>
  void Choice(ModelT& model, void (ModelT::*set)(ArgT), int low, int high) {
    int value = 0;
    if (m_archive.Read(value) && value >= low && value <= high)
      (model.*set)(static_cast<std::remove_cvref_t<ArgT>>(value));
  }
  template <class ModelT>
  void Length(ModelT& model, void (ModelT::*set)(const double&), double low, double high) {
    double value = 0;
    if (m_archive.Read(value) && value >= low && value <= high) (model.*set)(value);
  }
  void Tick(ConfigModelC& model, void (ConfigModelC::*set)(const bool&)) {
    bool value = false;
    if (m_archive.Read(value)) (model.*set)(value);
  }
  void Words(HostT& model, void (HostT::*set)(const StringC&), int length) {
    StringC value;
    if (m_archive.Read(value)) (model.*set)(value.Left(length));
  }
  void Elements(StakeElementsT& all, size_t count) {
    for (size_t i = 0; i < std::min(count, all.size()); ++i) {
      StringC prefix;
      int position = 0;
      bool isEnabled = false;
      if (!m_archive.Read(prefix) || !m_archive.Read(position) || !m_archive.Read(isEnabled)) return;
      all[i].strPrefix = prefix.Left(10);
      all[i].unPosition = uint16_t(std::clamp(position, 0, int(all.size()) - 1));
      all[i].bEnabled = isEnabled;
    }
  }

 private:
  CPI::ArchiveC& m_archive;
};

// Each place once: else an element would be hidden by another one.
void RepairPositions(StakeElementsT& all) {
  std::vector<size_t> order(all.size());
  std::iota(order.begin(), order.end(), size_t(0));
  std::stable_sort(order.begin(), order.end(),
                   [&](size_t a, size_t b) { return all[a].unPosition < all[b].unPosition; });
  for (size_t i = 0; i < order.size(); ++i) all[order[i]].unPosition = uint16_t(i);
}

void SetHostDefaults(HostT& host, SensorT sensor) {
  constexpr unsigned onBoard = CPI::FEATURE_RunningGnssIds;
  host.SetClosestPt(STO::No);
  host.SetStorePtIDMethod(STO::SPM_Running);
  host.SetPrefixorSuffixStr(L"STK");
  host.SetOrientation(sensor == SENSOR_Gps                 ? STO::OR_North
                      : CPI::Sensor()->HasFeature(onBoard) ? STO::OR_ToStation
                                                           : STO::OR_FromStation);
  host.SetStakeMode(STO::SM_Orthogonal);
  host.SetOrientPointStake({});
  host.SetOrientPointStore({});
  host.SetBeepNearPt(STO::No);
  host.SetBeepDistType(STO::BD_2D);
  host.SetBeepDist(0.5);
  host.SetEnableBullsEyeView(STO::Yes);
}

HostT* GetHost(const ConfigModelC& model) {
  return dynamic_cast<HostT*>(const_cast<ConfigModelC*>(&model));  // the host's getters are const, its class is not
}
}

void ReadSettings(ConfigModelC& own, SensorT sensor, CPI::ArchiveC* archive, unsigned version) {
  HostT* host = GetHost(own);
  if (!QTN_ASSERT(host)) return;
  own.SetFactoryDefaults();
  SetHostDefaults(*host, sensor);
  if (!archive) return;

  using M = ConfigModelC;
  ReaderC read(*archive);
  read.Choice(own, &M::SetStorePointIncrementMode, IM_None, IM_Previous);
  read.Length(own, &M::SetChainageIncrement, 0.01, 1000);
  read.Choice(own, &M::SetChainageIncrementMode, IM_None, IM_Previous);
  read.Tick(own, &M::SetNavigateUsingLine);
  read.Tick(own, &M::SetCheckDifferencesPoint);
  read.Choice(own, &M::SetDifferencesToCheckPoint, DTC_Position, DTC_Both);
  read.Length(own, &M::SetPositionLimitPoint, 0, 100);
  read.Length(own, &M::SetHeightLimitPoint, 0, 100);
  read.Tick(own, &M::SetCheckDifferencesLine);
  read.Choice(own, &M::SetDifferencesToCheckLine, DTC_Position, DTC_ChainageOffsetHeight);
  read.Length(own, &M::SetChainageLimitLine, 0, 100);
  read.Length(own, &M::SetOffsetLimitLine, 0, 100);
  read.Length(own, &M::SetPositionLimitLine, 0, 100);
  read.Length(own, &M::SetHeightLimitLine, 0, 100);
  int kind = MAT::DK_Grid;
  if (archive->Read(kind)) own.SetEnteredDistanceKind(kind == MAT::DK_Ground ? MAT::DK_Ground : MAT::DK_Grid);
  read.Choice(*host, &HostT::SetClosestPt, STO::Yes, STO::No);
  read.Choice(*host, &HostT::SetStorePtIDMethod, STO::SPM_DesignId, STO::SPM_Running);
  read.Words(*host, &HostT::SetPrefixorSuffixStr, 4);
  read.Choice(*host, &HostT::SetOrientation, STO::OR_North, STO::OR_Sun);
  read.Choice(*host, &HostT::SetStakeMode, STO::SM_Polar, STO::SM_Orthogonal);
  read.Words(*host, &HostT::SetOrientPointStake, MAX_POINT_ID);
  read.Words(*host, &HostT::SetOrientPointStore, MAX_POINT_ID);
  read.Choice(*host, &HostT::SetBeepNearPt, STO::Yes, STO::No);
  read.Choice(*host, &HostT::SetBeepDistType, STO::BD_1D, STO::BD_3D);
  double beep = 0;
  if (archive->Read(beep) && beep >= 0.01 && beep <= 100) host->SetBeepDist(beep);
  read.Choice(*host, &HostT::SetEnableBullsEyeView, STO::Yes, STO::No);

  StakeElementsT elements = own.GetStakeDescriptionElements();
  const auto readCurves = [&] {
    read.Tick(own, &M::SetUseDifferentChainageIncrementOnCurves);
    read.Length(own, &M::SetChainageIncrementOnCurves, 0.01, 1000);
    read.Length(own, &M::SetCurveSmallRadius, 1, 10000);
    read.Choice(own, &M::SetTangentExtensionToUse, TE_Backward, TE_Forward);
  };
  if (version <= 3) read.Elements(elements, version == 1 ? SE_COUNT - 2 : SE_COUNT - 1);
  if (version >= 3) readCurves();
  if (version >= 5) read.Tick(own, &M::SetDynamicStaking);
  if (version >= 7) read.Tick(own, &M::SetAlwaysUseWorkingJob);
  if (version >= 4) read.Elements(elements, version == 4 ? SE_COUNT - 1 : SE_COUNT);
  RepairPositions(elements);
  own.SetStakeDescriptionElements(elements);
}

void WriteSettings(const ConfigModelC& own, CPI::ArchiveC& archive) {
  const HostT* host = GetHost(own);
  if (!QTN_ASSERT(host)) return;
  archive.Write(int(own.GetStorePointIncrementMode()));
  archive.Write(own.GetChainageIncrement());
  archive.Write(int(own.GetChainageIncrementMode()));
  archive.Write(own.GetNavigateUsingLine());
  archive.Write(own.GetCheckDifferencesPoint());
  archive.Write(int(own.GetDifferencesToCheckPoint()));
  archive.Write(own.GetPositionLimitPoint());
  archive.Write(own.GetHeightLimitPoint());
  archive.Write(own.GetCheckDifferencesLine());
  archive.Write(int(own.GetDifferencesToCheckLine()));
  archive.Write(own.GetChainageLimitLine());
  archive.Write(own.GetOffsetLimitLine());
  archive.Write(own.GetPositionLimitLine());
  archive.Write(own.GetHeightLimitLine());
  archive.Write(int(own.GetEnteredDistanceKind()));
  archive.Write(int(host->GetClosestPt()));
  archive.Write(int(host->GetStorePtIDMethod()));
  archive.Write(host->GetPrefixorSuffixStr());
  archive.Write(int(host->GetOrientation()));
  archive.Write(int(host->GetStakeMode()));
  archive.Write(host->GetOrientPointStake());
  archive.Write(host->GetOrientPointStore());
  archive.Write(int(host->GetBeepNearPt()));
  archive.Write(int(host->GetBeepDistType()));
  archive.Write(host->GetBeepDist());
  archive.Write(int(host->GetEnableBullsEyeView()));
  archive.Write(own.GetUseDifferentChainageIncrementOnCurves());
  archive.Write(own.GetChainageIncrementOnCurves());
  archive.Write(own.GetCurveSmallRadius());
  archive.Write(int(own.GetTangentExtensionToUse()));
  archive.Write(own.GetDynamicStaking());
  archive.Write(own.GetAlwaysUseWorkingJob());
  for (const TYPE_StakeDescriptionElement& element : own.GetStakeDescriptionElements()) {
    archive.Write(element.strPrefix);
    archive.Write(int(element.unPosition));
    archive.Write(element.bEnabled);
  }
}

void MergeConfigChange(const ConfigModelC& source, ConfigModelC& target) {
  const HostT* from = GetHost(source);
  HostT* to = GetHost(target);
  if (!QTN_ASSERT(from && to)) return;
  target.SetStorePointIncrementMode(source.GetStorePointIncrementMode());
  target.SetDynamicStaking(source.GetDynamicStaking());
  target.SetChainageIncrement(source.GetChainageIncrement());
  target.SetChainageIncrementMode(source.GetChainageIncrementMode());
  target.SetUseDifferentChainageIncrementOnCurves(source.GetUseDifferentChainageIncrementOnCurves());
  target.SetChainageIncrementOnCurves(source.GetChainageIncrementOnCurves());
  target.SetCurveSmallRadius(source.GetCurveSmallRadius());
  target.SetTangentExtensionToUse(source.GetTangentExtensionToUse());
  target.SetEnteredDistanceKind(source.GetEnteredDistanceKind());
  target.SetNavigateUsingLine(source.GetNavigateUsingLine());
  target.SetCheckDifferencesPoint(source.GetCheckDifferencesPoint());
  target.SetDifferencesToCheckPoint(source.GetDifferencesToCheckPoint());
  target.SetPositionLimitPoint(source.GetPositionLimitPoint());
  target.SetHeightLimitPoint(source.GetHeightLimitPoint());
  target.SetCheckDifferencesLine(source.GetCheckDifferencesLine());
  target.SetDifferencesToCheckLine(source.GetDifferencesToCheckLine());
  target.SetChainageLimitLine(source.GetChainageLimitLine());
  target.SetOffsetLimitLine(source.GetOffsetLimitLine());
  target.SetPositionLimitLine(source.GetPositionLimitLine());
  target.SetHeightLimitLine(source.GetHeightLimitLine());
  target.SetStakeDescriptionElements(source.GetStakeDescriptionElements());
  target.SetAlwaysUseWorkingJob(source.GetAlwaysUseWorkingJob());

  to->SetClosestPt(from->GetClosestPt());
  to->SetStorePtIDMethod(from->GetStorePtIDMethod());
  to->SetPrefixorSuffixStr(from->GetPrefixorSuffixStr());
  if (from->GetOrientation() <= STO::OR_PointStore) to->SetOrientation(from->GetOrientation());  // both have these
  to->SetStakeMode(from->GetStakeMode());
  to->SetOrientPointStake(from->GetOrientPointStake());
  to->SetOrientPointStore(from->GetOrientPointStore());
  to->SetBeepNearPt(from->GetBeepNearPt());
  to->SetBeepDistType(from->GetBeepDistType());
  to->SetBeepDist(from->GetBeepDist());
  to->SetEnableBullsEyeView(from->GetEnableBullsEyeView());
  to->Store();
}
}
