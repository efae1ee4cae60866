#pragma once
#include "app/Points.h"
#include "base/Std.h"
#include "export/run/EXP_BaseConfig.h"
#include "export/run/EXP_BaseDataInfo.h"
#include "export/run/EXP_OutputSet.h"

namespace EXP {
class BaseConverterC {
 public:
  // lives as long as its owner, runs many times
  explicit BaseConverterC(BaseConfigC&);
  virtual ~BaseConverterC();
  BaseConverterC(const BaseConverterC&) = delete;
  BaseConverterC& operator=(const BaseConverterC&) = delete;
  virtual ResultT Convert();  // one run
  virtual void Reset();       // start of each run; overrides call the base first
  // none: every position that is not deleted, oldest first
  void SetPointFilter(const ABL::DMPointFilterSettingC&);
  // also AddProgress
  void SetProgressListener(ProgressI*);
  void SetProgress(unsigned percent, int phase);
  virtual StringC GetClosingText();  // asked after a successful run

 protected:
  BaseConfigC& m_roExportConfig;
  virtual ResultT CountElements(), SetupGeometryUnits(), ExportData(), ExportPoints(), ExportLines(), ExportAreas(),
      ExportTpsMeasurements(), ExportGpsMeasurements(), ExportFreeCodes(), ExportApplicationResults(),
      ExportJobKindData(), WriteHeader();  // hooks
  virtual bool WritePointsHeader();
  virtual bool WritePointsFooter();
  virtual bool WriteLinesHeader();
  virtual bool WriteLinesFooter();
  virtual bool WriteAreasHeader();
  virtual bool WriteAreasFooter();
  virtual bool WriteFooter();
  virtual bool WritePoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC&) = 0;
  virtual bool WriteLine(const ODM::DbFeatureRefC&) = 0;
  virtual bool WriteArea(const ODM::DbFeatureRefC&) = 0;
  virtual void OnNoLineWritten();
  virtual bool ExportPointsWithoutPosition(const ODM::DbTechnicalPointRefC&);
  ResultT CheckProgress();  // before EVERY element, also in walks of your own; 8001 or the code to return
  // before so much is written at once: 8007, and the user is told what it takes
  ResultT CheckSpace(uint64_t bytes);
  // nothing given: the run's output file
  std::filesystem::path NewFile(const std::filesystem::path& target = {});
  // after a good run, by formats that show pictures of their own choice
  ResultT CopyPictures(class ImageHandleBaseC&, const std::filesystem::path& folder);
  // item 3 is on and pictures are wanted: DXF pages and links
  OutputSetC& GetOutput();
  bool IsWithImages() const;

 private:
  friend class BaseControllerC;

  struct HooksT {
    bool (BaseConverterC::*header)();
    bool (BaseConverterC::*footer)();
  };

  ResultT RunSteps();
  ResultT ExportFeatures(bool closed);
  ResultT CopyMedia();
  template <class FilesT>
  ResultT CopyFiles(FilesT&, const std::filesystem::path& target, int phase, unsigned& copied);
  ABL::PointListIteratorC& GetPoints();
  unsigned CountFilteredOut();
  bool IsWanted(const ODM::DbTechnicalPointRefC&) const;
  std::unique_ptr<ABL::PointListIteratorC> m_points;
  std::optional<ABL::DMPointFilterSettingC> m_filter;
  uint64_t m_bytesToWrite = 0;  // of the last CheckSpace
  // elements in the open transaction
  OutputSetC m_output;
  unsigned m_sinceRenewal = 0;
};
}
