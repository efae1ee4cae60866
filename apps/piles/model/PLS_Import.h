#pragma once
#include "brannlib/survey/points/ABLEx_PointImport.h"
#include "model/PLS_Model.h"

namespace PLS {
// Design piles from text files, one a line.
class ImporterC : public ABLEx::PointImportI {
 public:
  enum FormatIdT { FMT_Directions = 1, FMT_TwoPoints = 2 };
  enum AngleFormatT { AF_Gon = 1, AF_Degrees = 2, AF_Sexagesimal = 3 };

  explicit ImporterC(ModelC&);
  std::vector<FormatT> GetFormats() const override;
  std::vector<ChoiceT> GetChoices() const override;
  void SetChoice(int id, int entry) override;
  bool Fits(const IO::TextRecordC&, int format) const override;  // whatever the angles
  bool Take(const IO::TextRecordC&, int format, ODM::DbDatabaseC&) override;
  StringC GetText(int what, int a, int b) const override;

  // False: the line is not wholly understood, or no pile is like that. Names are not checked.
  static bool Read(const IO::TextRecordC&, int format, int angleFormat, DesignPileC&);

 private:
  ModelC& m_model;
  int m_angleFormat = AF_Gon;
};

// The page that imports them.
std::unique_ptr<GUI::ControllerC> MakeImportController(ABLEx::PointCatalogueI&, ModelC&);
}
