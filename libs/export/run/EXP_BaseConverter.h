#pragma once
#include "app/Points.h"
#include "base/Std.h"
#include "export/run/EXP_BaseConfig.h"
#include "export/run/EXP_BaseDataInfo.h"
#include "export/run/EXP_OutputSet.h"

namespace EXP {
// Walks through a job and hands its points, lines and areas to the hooks of a format. It may run many times.
//
// The files of a run take their places together at its end: until then, and after each failure, the old ones stand.
// The numbers of the job are read in its own coordinate system, whatever system the survey has at the moment.
class BaseConverterC {
 public:
  explicit BaseConverterC(BaseConfigC&);  // which must live as long
  virtual ~BaseConverterC();
  BaseConverterC(const BaseConverterC&) = delete;
  BaseConverterC& operator=(const BaseConverterC&) = delete;

  // One run. Errors of files and of the job become result codes.
  virtual ResultT Convert();
  // Forgets the last run; each run begins with it. Overrides call the base first.
  virtual void Reset();
  // What the user is told after a good run; empty: the usual numbers.
  virtual StringC GetClosingText();

  // Without a filter: every position that is not deleted, the oldest first.
  void SetPointFilter(const ABL::DMPointFilterSettingC&);

  void SetProgressListener(ProgressI*);  // null: nobody listens
  void SetProgress(unsigned percent, int phase);

 protected:
  BaseConfigC& m_roExportConfig;

  // ---- The steps of a run, in this order. Any result but RC_Ok ends it.

  virtual ResultT CountElements();       // for the progress
  virtual ResultT SetupGeometryUnits();  // where the points lie
  virtual ResultT ExportData();          // the steps below

  virtual ResultT WriteHeader();
  virtual ResultT ExportPoints();  // this one and the next only when their item is on
  virtual ResultT ExportLines();
  virtual ResultT ExportAreas();
  virtual ResultT ExportTpsMeasurements();
  virtual ResultT ExportGpsMeasurements();
  virtual ResultT ExportFreeCodes();
  virtual ResultT ExportApplicationResults();
  virtual ResultT ExportJobKindData();  // of jobs for roads, rails and tunnels
  virtual bool WriteFooter();

  // ---- What the walks call. False from WritePoint, WriteLine or WriteArea: it counts as left out.

  virtual bool WritePoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC&) = 0;
  virtual bool WriteLine(const ODM::DbFeatureRefC&) = 0;
  virtual bool WriteArea(const ODM::DbFeatureRefC&) = 0;
  // True: WritePoint gets the point all the same, with an empty place.
  virtual bool ExportPointsWithoutPosition(const ODM::DbTechnicalPointRefC&);
  virtual void OnNoLineWritten();  // there were open lines, and each was left out

  // Before the first and after the last of a kind, only when there is one.
  virtual bool WritePointsHeader();
  virtual bool WritePointsFooter();
  virtual bool WriteLinesHeader();
  virtual bool WriteLinesFooter();
  virtual bool WriteAreasHeader();
  virtual bool WriteAreasFooter();

  // ---- For walks of one's own

  // Before each element, inside a transaction, which it renews now and then: records and iterators stay good. Any
  // result but RC_Ok is to be returned.
  ResultT CheckProgress();
  // Before so many bytes are written at once. When they do not fit, the user is told how much room it takes.
  ResultT CheckSpace(uint64_t bytes);

  // Also those that the filter of the job hides. PM_HighestClass counts each point once, PM_All its positions.
  unsigned CountEveryPoint(unsigned classes, int16_t mode) const;

  // For WritePoint: the id of the point at hand, which needs no further record.
  const StringC& GetPresentPointId();

  // ---- Files

  // Where to write a file now that takes its place at the end of the run; without a target the output file.
  std::filesystem::path NewFile(const std::filesystem::path& target = {});
  OutputSetC& GetOutput();

  bool IsWithImages() const;  // the user wants pictures
  // After a good run, by formats that show pictures of their own choice.
  ResultT CopyPictures(class ImageHandleBaseC&, const std::filesystem::path& folder);

 private:
  friend class BaseControllerC;

  struct HooksT {
    bool (BaseConverterC::*header)();
    bool (BaseConverterC::*footer)();
  };

  ResultT RunSteps();
  ResultT ExportFeatures(bool closed);
  ResultT CopyMedia();
  ResultT CopyFiles(const class FileCopyC&, const std::filesystem::path& target, int phase, unsigned& copied);
  ABL::PointListIteratorC& GetPoints();
  unsigned CountFilteredOut();
  bool IsWanted(const ODM::DbTechnicalPointRefC&) const;
  std::unique_ptr<ABL::PointListIteratorC> m_points;
  std::optional<ABL::DMPointFilterSettingC> m_filter;
  uint64_t m_bytesToWrite = 0;  // of the last CheckSpace
  OutputSetC m_output;
  unsigned m_sinceRenewal = 0;  // elements in the open transaction
};
}
