#pragma once
#include "base/Clock.h"
#include "model/LYT_Model.h"
#include "stakeout/LYT_StakeoutDialog.h"

namespace LYT {
// Stakes the points of a track one after the other, and warns of zones: where the next point lies, where the user
// stands, and before he stores.
class ShotLayoutControllerC : public STO::GPS::GpsStakeoutControllerC {
 public:
  explicit ShotLayoutControllerC(ShotLayoutModelC*);
  void TestDesignPoint();  // asks the user when it lies in a zone, once nothing else is in front
  void OnZonesEdited();
  void OpenAzimuthCorrection();
  void ShowTrackAzimuth();

  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnStakeoutConfigChanged(int event, int value) override;
  void SetMeasFunctionKeys(GBL::SurveyStateT) override;
  void OnSHF5Pressed() override;
  void OnNearClicked() override {
    m_passedOver.clear();
    GpsStakeoutControllerC::OnNearClicked();
  }

  bool UsesControlJobs() const override;  // a track lies in one of them
  ODM::DbDatabaseC* GetStakeJob() override;
  void InitStakePoint() override;
  bool SelectNextPoint() override;
  bool FindClosestStakePoint(const SDI::PositionC&, bool skipStaked, ODM::DbTechnicalPointRefC&) override;
  void OnGsvItemSelected(int id, int type) override;  // a point of another track changes to that one
  void UpdateGraphicsOrientation() override;
  bool RetrieveOriLine() const override;  // the track where no line is named
  void CalcResults() override;
  void RefreshResultControls() override;

  bool Store() override;
  bool CheckDifferences() override;
  bool StorePointResults(const ODM::DbPointResultRefC&) override;

 private:
  using ZonesT = std::vector<const ZoneC*>;
  enum AnswerT { A_GoOn, A_NextPoint, A_ShowZones, A_Quit, A_Back };
  AnswerT AskAboutZones(const ZonesT&, bool beforeStore);
  void ShowZones(int controllerId, const ZoneSetC&, const ZonesT&, const GMP::Point3DC&);
  bool MayStoreHere();  // takes the names of the zones for the note
  void CheckDesignPointInZone(int, int);
  void RepeatStore(int, int) { Store(); }
  void SkipPoint();

  // ---- Notes of the point stored last, one after the other
  void FollowUp();
  bool IsReminderDue() const;
  void WriteNote(int index, const StringC&);
  void WriteLineWidth();

  // ---- Where the user walks
  void OnNavigationTimer(int, int);
  bool UpdateZonesAround(const GMP::Point3DC&, bool force);  // false: nobody knows the zones here
  void DrawZones(const GMP::Point3DC& centre);
  void MarkZones(const ZonesT&);
  void ShowIcon(const wchar_t* name);  // null: none

  void ShowTracks();
  void MoveToTrack(const StringC& number, uint32_t pointId);
  SeismicStakePageDialogC* GetTrackPage();
  SeismicOffsetPageDialogC* GetOffsetPage();
  ConfigModelC& GetConfig() const { return *m_model.GetConfigModel(); }

  ShotLayoutModelC& m_model;
  ODM::DbTechnicalPointRefC m_stored;
  GMP::Point3DC m_storedPlace;
  std::set<uint32_t> m_passedOver;  // points of the track, by the key Next
  StringC m_zoneNames;
  bool m_isOffsetNoteDue = false, m_isFollowUpDue = false, m_isDesignTestDue = false;
  unsigned m_warningTicks = 0;
  GMP::Point3DC m_zonesCentre, m_drawnCentre;
  std::map<const ZoneC*, int> m_items;  // in the map
  ZonesT m_marked;
  const wchar_t* m_icon = nullptr;
  BSS::TimerC m_oNavigationTimer;
  OBS::SubjectC m_oDesignPointSubject, m_oRepeatStoreSubject;
  OBS::ObserverC m_onTimer{this, &ShotLayoutControllerC::OnNavigationTimer};
  OBS::ObserverC m_onDesignPoint{this, &ShotLayoutControllerC::CheckDesignPointInZone};
  OBS::ObserverC m_onRepeatStore{this, &ShotLayoutControllerC::RepeatStore};
};
}
