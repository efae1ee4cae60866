#pragma once
#include "export/app/EXP_BaseModel.h"

namespace RTK {
class ReportConfigModelC : public EXP::BaseConfigModelC {
 public:
  enum FormatT { F_Ascii = 1, F_Html = 2 };
  static constexpr int MAX_TEXT_SIZE = 50;

  ReportConfigModelC();

  uint16_t GetFormats() const { return m_formats; }  // F_ bits
  void SetFormats(uint16_t formats) { m_formats = formats; }
  // What the job doesn't know and the report states.
  StringC GetAntenna() const { return m_antenna; }
  StringC GetAntennaSerial() const { return m_antennaSerial; }
  StringC GetUser() const { return m_user; }
  StringC GetSurveyor() const { return m_surveyor; }
  StringC GetObsInterval() const { return m_obsInterval; }
  void SetAntenna(const StringC& text) { m_antenna = text; }
  void SetAntennaSerial(const StringC& text) { m_antennaSerial = text; }
  void SetUser(const StringC& text) { m_user = text; }
  void SetSurveyor(const StringC& text) { m_surveyor = text; }
  void SetObsInterval(const StringC& text) { m_obsInterval = text; }

 private:
  uint16_t m_formats = F_Ascii;
  StringC m_antenna, m_antennaSerial, m_user, m_surveyor, m_obsInterval;
};

// The output file is the text file when there is one; the HTML file then lies beside it.
class ReportModelC : public EXP::BaseModelC {
 public:
  ReportModelC();
  ReportConfigModelC* GetReportConfig() const;
  StringC GetFileExtension() const override;
  unsigned GetApplicationId() const override;
  StringC ComposeHtmlFilename() const;
  StringC ComposePathHtmlFile() const;
};
}
