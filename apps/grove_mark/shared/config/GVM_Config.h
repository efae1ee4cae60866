#pragma once
#include "GVM_Api.h"
#include "stakeout/ConfigController.h"

namespace GVM {
enum PointIdTypeT { PIT_Template = 0, PIT_GridReference = 1 };  // running ids, or made from grid line and point

// The app's own settings: the second base of its stake-out configurations.
class GVM_API GroveMarkConfigModelC {
 public:
  virtual ~GroveMarkConfigModelC();
  PointIdTypeT GetPointIdType() const { return m_pointIdType; }
  void SetPointIdType(PointIdTypeT type) { m_pointIdType = type; }
  bool IsShowSelectMenuAfterStore() const { return m_showSelectMenuAfterStore; }
  void SetShowSelectMenuAfterStore(bool show) { m_showSelectMenuAfterStore = show; }

 protected:
  PointIdTypeT m_pointIdType = PIT_Template;
  bool m_showSelectMenuAfterStore = true;
};

// The settings of a stake-out of trees: those of the host's stake-out for one sensor, and the app's own.
template <class HostT>
class GridConfigModelT : public HostT, public GroveMarkConfigModelC {
 protected:
  enum SensorT { SENSOR_Tps = 1, SENSOR_Gps = 2 };  // also the key of the archive

  GridConfigModelT(SensorT sensor, STO::OrientationT standard) {
    using namespace STO;
    this->SetApplicationId(GVM_APP_ID);
    this->SetArchiveKey(sensor);
    this->SetArchiveVersion(1);
    this->SetSensorKind(sensor);
    this->m_orientation = standard;

    this->KeepNothing();  // the archive has an order of its own
    this->Keep(this->m_showDisplayMask, Yes, No);
    this->KeepDisplayMask();
    this->Keep(this->m_closestPt, Yes, No);
    this->Keep(this->m_posCheck, Yes, No);
    this->Keep(this->m_posLimit, 0, 100);
    this->Keep(this->m_htCheck, Yes, No);
    this->Keep(this->m_htLimit, 0, 100);
    this->Keep(this->m_enableHeightOffset, Yes, No);
    this->Keep(this->m_htOffset, -100, 100);
    this->Keep(this->m_editHeight, Yes, No);
    this->Keep(this->m_dtmUse, DTM_No, DTM_Height);
    this->Keep(this->m_enableBullsEyeView, Yes, No);
    this->Keep(this->m_stakeMode, SM_Polar, SM_Orthogonal);
    this->Keep(this->m_orientation, OR_North, OR_App);
    this->Keep(this->m_orientPointStake);
    this->Keep(this->m_orientPointStore);
    this->Keep(this->m_orientLineStake);
    this->Keep(this->m_orientLineStore);
    this->Keep(this->m_beepNearPt, Yes, No);
    this->Keep(this->m_beepDistType, BD_1D, BD_3D);
    this->Keep(this->m_beepDist, 0.01, 100);
    this->Keep(this->m_enableBullsEyeView, Yes, No);  // stored twice
    this->Keep(m_pointIdType, PIT_Template, PIT_GridReference);
    this->Keep(m_showSelectMenuAfterStore);
    this->KeepHeightsInCommon();
  }
};

// The page "General" for trees, which are in no list of points.
GVM_API std::unique_ptr<ABL::SettingsPageC> MakeGeneralPage(STO::ConfigModelC&);

// The host's settings screen for the stake-out of trees with one sensor.
template <class HostT>
class GridConfigControllerT : public HostT {
 public:
  explicit GridConfigControllerT(STO::ConfigModelC* model) : HostT(GVM_APP_ID) {
    QTN_ASSERT(this->SetModel(model));
    if (!model->IsConfigLoaded()) model->Load();
  }

 protected:
  std::unique_ptr<ABL::SettingsPageC> CreateGeneralPage() override { return MakeGeneralPage(this->GetConfig()); }
  std::vector<int> GetOrientations() const override {
    std::vector<int> all = HostT::GetOrientations();
    all.insert(all.begin(), STO::OR_App);
    return all;
  }
  StringC GetAppOrientation() const override { return Text(V_GVM_ORI_REFLINE); }
  bool OffersTerrainModel() const override { return false; }
};
}
