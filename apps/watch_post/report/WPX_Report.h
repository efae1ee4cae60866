#pragma once
#include "brannlib/files/IO_XmlStreamWriter.h"
#include "results/WPX_Details.h"

namespace WPX {
// The results of one set or several as one XML file, with the records of the job that they refer to. Stylesheets make
// pages, tables and texts of it. It asks and tells nothing: pages and unattended runs use the same one.
class Report {
 public:
  using ResultsT = std::vector<std::shared_ptr<const ResultsModel>>;

  explicit Report(ResultsT);
  void SetTicked(const TickedS& ticked) { m_ticked = ticked; }  // with a single set; else all
  void SetExportTpsObs(bool on) { m_withMeasurements = on; }    // also what the instrument read
  uint64_t CalculateSize() const;                               // about so many bytes
  // False: cancelled or failed, and the file is as it was before.
  bool Write(const StringC& path, GUIEx::ProgressI* = nullptr);
  const StringC& GetError() const { return m_error; }  // empty: cancelled

 private:
  struct StepsC;
  bool WriteAll(IO::XmlStreamWriterC&, StepsC&);
  void WriteSet(IO::XmlStreamWriterC&, class QvbToXml&, const ResultsModel&) const;
  bool WriteResults(IO::XmlStreamWriterC&, class QvbToXml&, const ResultsModel&, StepsC&) const;
  void UsePeriod(class QvbToXml&, ODM::DbDatabaseC&) const;
  TickedS GetTicked(const ResultsModel&) const;
  TimeRange GetPeriod() const;

  const ResultsT m_results;
  std::optional<TickedS> m_ticked;
  bool m_withMeasurements = false;
  StringC m_error;
};

// The text for the monitoring server. Of a prism without a height it adds the movements to the first coordinates.
constexpr const wchar_t* SHEET_Vigil = L"VigilImport.xsl";
constexpr auto REFERENCE_Vigil = ResultsModel::RM_Design;

// The results of all sets of the job that were measured. Nothing: there are none, or the user cancelled.
Report::ResultsT CalculateAllSets(GUIEx::ProgressI* = nullptr,
                                  ResultsModel::ReferencePoint = ResultsModel::RM_SetDefined);
}
