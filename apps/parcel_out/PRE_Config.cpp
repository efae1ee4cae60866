#include "PRE_Config.h"

#include "PRE_ConfigPages.h"
#include "PRE_Texts.h"

namespace PRE {
namespace {
constexpr unsigned VERSION = 3, VERSION_WITHOUT_OPTIONS = 2;
constexpr unsigned FLAGS = EXP::EF_Points | EXP::EF_TpsMeasurements | EXP::EF_GpsMeasurements;
}

ParcelConfigModelC::ParcelConfigModelC()
    : BaseConfigModelC(PRE_APP_ID, VERSION, T_PRE_APP_NAME2, FLAGS),
      m_survey{1, L"RM", L"H501", L"0010", L"1", {}, Text(V_PRE_PROF_GEOMETRA)} {
  for (StringC* text : {&m_survey.Operator, &m_survey.Profession, &m_survey.CountryCode, &m_survey.MapSheet,
                        &m_survey.Parcels, &m_survey.Town})
    Keep(*text);
  Keep(m_survey.ProtocolNumber);
  Keep(m_hiddenToBaseline);
  Keep(m_codeInfo, CI_None, CI_Description);
}

bool ParcelConfigModelC::CanRead(unsigned version) const {
  return version == VERSION || version == VERSION_WITHOUT_OPTIONS;
}

ParcelConfigControllerC::ParcelConfigControllerC(ParcelConfigModelC* config) : BaseConfigControllerC(config) {
  QTN_ASSERT(AddConfigPage(1, MakeGeneralPage(*config), HostText(HOST_General)));
  QTN_ASSERT(AddConfigPage(2, MakeSurveyPage(*config), Text(TT_PRE_SURVEY_INFO)));
  QTN_ASSERT(AddConfigPage(3, MakeDocumentPage(*config), Text(TT_PRE_JOB_INFO)));
  QTN_ASSERT(AddConfigPage(4, std::make_unique<ReferenceDlgC>(*config), Text(TT_PRE_USER_REFERENCE)));
}
}
