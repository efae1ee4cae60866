#pragma once
#include "model/SAU_AppModel.h"
#include "report/SAU_Pictures.h"

namespace SAU {
// The inspection as XML, which stylesheets make pages of. Names, nesting and number formats are what they read.
class Report {
 public:
  Report(const AppModel&, std::vector<PictureS>, StringC pictureFolder);
  uint64_t EstimateSize() const;  // bytes
  void Write(const StringC& path, GUIEx::ProgressI*) const;

 private:
  void WriteInstrument(IO::XmlStreamWriterC&) const;
  void WriteReference(IO::XmlStreamWriterC&) const;
  void WriteCentreLine(IO::XmlStreamWriterC&) const;  // nothing where the reference brings its own
  void WritePointInfo(IO::XmlStreamWriterC&) const;
  void WriteStatistics(IO::XmlStreamWriterC&) const;
  void WriteHistogram(IO::XmlStreamWriterC&) const;
  void WritePictures(IO::XmlStreamWriterC&) const;
  void WriteCloud(IO::XmlStreamWriterC&, const char* element, const VectorPointCloud&, GUIEx::ProgressManager&) const;
  void WriteSections(IO::XmlStreamWriterC&, const SectionsModel&) const;
  void StartProjection(IO::XmlStreamWriterC&, const ProjectionData&) const;
  const AppModel& m_model;
  const AppConfigModel& m_config;
  const std::vector<PictureS> m_pictures;
  const StringC m_pictureFolder;
};
}
