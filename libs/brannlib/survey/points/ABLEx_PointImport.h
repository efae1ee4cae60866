#pragma once
#include "base/Archive.h"
#include "base/Std.h"
#include "brannlib/files/IO_StreamReader.h"
#include "brannlib/files/IO_TextRecord.h"
#include "brannlib/survey/points/ABLEx_PointCatalogue.h"

namespace ABLEx {
// What an app tells of the text files that it imports points from.
class PointImportI {
 public:
  virtual ~PointImportI();

  // A format that the user can choose. Pattern: of the file names.
  struct FormatT {
    int Id;
    StringC Name;
    const char* Pattern;
    int FolderKind;
    StringC FileTitle, Info;
    IO::TextFormatS Text;
  };

  // A further choice on the page.
  struct ChoiceT {
    int Id;
    StringC Caption;
    std::vector<std::pair<int, StringC>> Entries;
    int Chosen;  // until the user chooses another; that one comes back
  };

  // The texts of the page. Those of the messages have the number of a result.
  enum TextT { TXT_Title = 0, TXT_Progress = 1, TXT_AskCancel = 2, TXT_Device = 3, TXT_Format = 4, TXT_ChooseFile = 5 };

  virtual std::vector<FormatT> GetFormats() const = 0;
  virtual int GetStandardFormat() const;  // until the user chooses another. Base: the first one
  virtual std::vector<ChoiceT> GetChoices() const;
  virtual void SetChoice(int id, int entry);  // before each run, and when the page opens
  // Would Take understand it? A file with such a line among its first ones is proposed. Base true.
  virtual bool Fits(const IO::TextRecordC&, int format) const;
  // Reads one record and stores its point in the open transaction. False: rejected, and what it wrote is undone. So is
  // a point that lies impossibly far away.
  virtual bool Take(const IO::TextRecordC&, int format, ODM::DbDatabaseC&) = 0;
  virtual void OnFinished(ODM::DbDatabaseC&);  // after the last transaction
  // what: TextT or ImportResultT. a points were read, b lines rejected. IMPORT_Done asks in its last line, and the
  // numbers of the rejected lines are added before it.
  virtual StringC GetText(int what, int a = 0, int b = 0) const = 0;
  virtual void ReadSettings(CPI::ArchiveC*);
  virtual void WriteSettings(CPI::ArchiveC*);

 protected:
  // For Take: false when the id is empty, longer than 16 characters, or a control point has it.
  bool ClaimId(const StringC&);

 private:
  friend class PointImportRunC;
  std::unordered_set<std::wstring> m_ids;
  std::wstring m_claimed;
};

// How an import ended.
enum ImportResultT {
  IMPORT_Done = 8001,
  IMPORT_NoFile = 8003,  // or it cannot be read any farther
  IMPORT_EmptyFile = 8004,
  IMPORT_NoJob = 8006,
  IMPORT_NoSpace = 8008,
  IMPORT_Cancelled = 8009,
  IMPORT_Failed = 8010
};

// Imports one file into one job, 500 lines a transaction, with progress and cancel.
class PointImportRunC {
 public:
  PointImportRunC(PointImportI&, ODM::DbDatabaseC&, ABL::AppSystemInfoC::eDevicesT);
  ImportResultT Run(const std::filesystem::path&, const PointImportI::FormatT&);
  int GetReadCount() const;
  const std::vector<int>& GetRejectedLines() const;  // numbers as an editor shows them
  const StringC& GetError() const;                   // of the job

 private:
  ImportResultT ReadLines(IO::StreamReaderC&, const PointImportI::FormatT&);
  bool TakeLine(const IO::TextRecordC&, int format);
  bool IsNear(const StringC& id) const;
  bool HasSpace() const;
  void CollectIds();
  PointImportI& m_import;
  ODM::DbDatabaseC& m_job;
  ABL::AppSystemInfoC::eDevicesT m_device;
  int m_read = 0;
  std::vector<int> m_rejected;
  StringC m_error;
};

// The page that chooses file, format and job, and runs the import.
class PointImportControllerC : public GUI::ControllerC {
 public:
  // JobLine: the host's kind of job line, 60 to 65.
  PointImportControllerC(PointCatalogueI&, std::unique_ptr<PointImportI>, int archiveKey, int jobLine);
  void OnInitController() override;
  void OnControllerClosed(int result) override;
  void OnUserEvent(int event, int ctrlId) override;
  void OnF1Pressed() override;

 private:
  void LoadSettings();
  void StoreSettings();
  void ShowFiles();
  void ChooseFile(const StringC& name);
  bool HasPoints(const StringC& path) const;
  const PointImportI::FormatT& GetFormat() const;
  bool TakeJob();
  ABL::AppSystemInfoC::eDevicesT GetJobDevice() const;
  void Tell(ImportResultT, const PointImportRunC&);
  PointCatalogueI& m_catalogue;
  std::unique_ptr<PointImportI> m_import;
  int m_archiveKey, m_jobLine;
  std::vector<PointImportI::FormatT> m_formats;
  std::vector<PointImportI::ChoiceT> m_choices;
  class PointImportPageC* m_page = nullptr;
  StringC m_job;
};
}
