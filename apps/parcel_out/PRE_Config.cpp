#include "PRE_Config.h"

#include "PRE_ConfigPages.h"
#include "PRE_Texts.h"

namespace PRE {
namespace {
constexpr unsigned c_Version = 3, c_VersionWithoutOptions = 2;
constexpr unsigned c_Flags = EXP::EF_Points | EXP::EF_TpsMeasurements | EXP::EF_GpsMeasurements;
}

PreGeoConfigModelC::PreGeoConfigModelC() : BaseConfigModelC(PRE_APP_ID, c_Version, T_PRE_APP_NAME2, c_Flags) {
  PreGeoConfigModelC::SetDefaults();
}

void PreGeoConfigModelC::SetDefaults() {
  BaseConfigModelC::SetDefaults();
  m_survey = {1, L"RM", L"H501", L"0010", L"1", m_survey.Operator, Text(V_PRE_PROF_GEOMETRA)};
  m_job = {L"FR", m_job.Note, 0, 0, 10, 20, 0, 0};
  m_referenceId = 0;
  m_hiddenToBaseline = false;
  m_codeInfo = CI_Description;
}

void PreGeoConfigModelC::SetUserReference(uint32_t id, const StringC& pointId) {
  m_referenceId = id;
  m_referenceName = pointId;
}

PreGeoConfigControllerC::PreGeoConfigControllerC(GUI::ControllerC* parent, PreGeoConfigModelC* config)
    : BaseConfigControllerC(parent, config) {
  EnsureLoaded();
}

PreGeoConfigModelC& PreGeoConfigControllerC::GetConfig() const {
  return dynamic_cast<PreGeoConfigModelC&>(*GetModel());
}

void PreGeoConfigControllerC::OnInitController() {
  PreGeoConfigModelC& config = GetConfig();
  QTN_ASSERT(AddConfigPage(DID_General, std::make_unique<GeneralConfigDlgC>(config), HostText(HOST_General)));
  QTN_ASSERT(AddConfigPage(DID_SurveyInfo, std::make_unique<SurveyInfoDlgC>(config), Text(TT_PRE_SURVEY_INFO)));
  QTN_ASSERT(AddConfigPage(DID_JobInfo, std::make_unique<JobInfoDlgC>(config), Text(TT_PRE_JOB_INFO)));
  QTN_ASSERT(AddConfigPage(DID_Reference, std::make_unique<ReferenceDlgC>(config), Text(TT_PRE_USER_REFERENCE)));
  BaseConfigControllerC::OnInitController();
}

void PreGeoConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  BaseConfigControllerC::UpdateModel(key, archive);
  PreGeoConfigModelC& config = GetConfig();
  if (!archive || int(key) != config.GetArchiveKey()) return;
  SurveyInfo& survey = config.GetSurveyInfo();
  for (StringC* text :
       {&survey.Operator, &survey.Profession, &survey.CountryCode, &survey.MapSheet, &survey.Parcels, &survey.Town})
    archive->Read(*text);
  archive->Read(survey.ProtocolNumber);
  bool hiddenToBaseline = false;  // an older record ends here
  int codeInfo = 0;
  if (archive->Read(hiddenToBaseline)) config.SetHiddenPointsToBaseline(hiddenToBaseline);
  if (archive->Read(codeInfo)) config.SetAdditionalCodeInfo(codeInfo);
}

bool PreGeoConfigControllerC::UpdateModelMigrated(unsigned key, CPI::ArchiveC* archive, unsigned from, unsigned) {
  if (from != c_VersionWithoutOptions) return false;
  UpdateModel(key, archive);
  return true;
}

void PreGeoConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  BaseConfigControllerC::ReadModel(key, archive);
  PreGeoConfigModelC& config = GetConfig();
  if (!archive || int(key) != config.GetArchiveKey()) return;
  const SurveyInfo& survey = config.GetSurveyInfo();
  for (const StringC* text :
       {&survey.Operator, &survey.Profession, &survey.CountryCode, &survey.MapSheet, &survey.Parcels, &survey.Town})
    archive->Write(*text);
  archive->Write(survey.ProtocolNumber);
  archive->Write(config.GetHiddenPointsToBaseline());
  archive->Write(config.GetAdditionalCodeInfo());
}
}
