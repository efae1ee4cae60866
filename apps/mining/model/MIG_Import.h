#pragma once
#include "brannlib/survey/points/ABLEx_PointImport.h"
#include "model/MIG_Model.h"

namespace MIG {
// Pegs from text files and from Rlx files, one a line.
class ImporterC : public ABLEx::PointImportI {
 public:
  enum FormatIdT { FMT_Ascii = 1, FMT_Rlx = 2 };

  explicit ImporterC(ModelC&);
  std::vector<FormatT> GetFormats() const override;
  int GetStandardFormat() const override { return FMT_Rlx; }
  bool Fits(const IO::TextRecordC&, int format) const override;
  bool Take(const IO::TextRecordC&, int format, ODM::DbDatabaseC&) override;
  void OnFinished(ODM::DbDatabaseC&) override;
  StringC GetText(int what, int a, int b) const override;

  // False: the line is not wholly understood. Ids are not checked. Lengths of text files are metres.
  static bool Read(const IO::TextRecordC&, int format, PegPointC&);

 private:
  ModelC& m_model;
};

// The page that imports them.
std::unique_ptr<GUI::ControllerC> MakeImportController(ABLEx::PointCatalogueI&, ModelC&);
}
