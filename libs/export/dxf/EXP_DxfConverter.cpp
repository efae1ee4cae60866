#include "export/dxf/EXP_DxfConverter.h"

#include "EXP_Texts.h"
#include "job/Transaction.h"

namespace EXP {
namespace {
struct SymbolT {
  const char* name;
  bool hasPoint;
  std::vector<std::pair<int, int>> corners;  // in symbol sizes; none: a circle
};
const SymbolT SYMBOLS[] = {{"Averaged", true, {{0, 1}, {1, 0}, {0, -1}, {-1, 0}, {0, 1}}},
                           {"Control", false, {{0, 1}, {1, -1}, {-1, -1}, {0, 1}}},
                           {"Measured", true, {}},
                           {"Navigated", true, {{-1, 1}, {1, 1}, {1, -1}, {-1, -1}, {-1, 1}}},
                           {"Reference", false, {{0, -1}, {1, 1}, {-1, 1}, {0, -1}}}};

// Name, then the lines of the entry behind its flag: description, alignment, number and lengths of the dashes.
constexpr const char* LINE_TYPES[][2] = {
    {"Solid_Line", "0\n  3\nSolid Line\n 72\n65\n 73\n0\n 40\n0.0"},
    {"Dashed_Line", "0\n  3\nDashed Line\n 72\n65\n 73\n2\n 40\n0.75\n 49\n0.50\n 49\n-0.25"},
    {"Dotted_Line", "0\n  3\nDotted Line\n 72\n65\n 73\n2\n 40\n0.25\n 49\n0.00\n 49\n-0.25"},
    {"DashDot_Line", "0\n  3\nDashDot Line\n 72\n65\n 73\n4\n 40\n18.0\n 49\n12.0\n 49\n-3.0\n 49\n0.0\n 49\n-3.0"},
    {"DashDotDot_Line",
     "0\n  3\nDashDotDot Line\n 72\n65\n 73\n6\n 40\n21.0\n 49\n12.0\n 49\n-3.0\n 49\n0.0 \n 49\n-3.0\n 49\n0.0 \n 49\n"
     "-3.0"}};
}

DxfConverterC::DxfConverterC(DxfExportConfigC& config) : BaseConverterC(config), m_config(config) {}

void DxfConverterC::Reset() {
  BaseConverterC::Reset();
  SetPointFilter(m_config.GetPointFilter());
  m_axes = GetAxisSigns();
  m_displayUnit = ToDisplayLength(1);
  m_blockNames.clear();
  m_usedNames.clear();
  for (const SymbolT& symbol : SYMBOLS) {
    StringC name(symbol.name);
    name.MakeLower();
    m_usedNames.insert(name);
  }
  m_azimuths.clear();
}

bool DxfConverterC::IsWithHeights() const { return m_config.GetOptionValue() == 1; }

ResultT DxfConverterC::ExportData() {
  DxfFileC file(StringC::FromPath(NewFile()), IsWithHeights());
  m_pFile = &file;
  if (IsWithImages() && !m_pages.Open(*m_config.GetJobDataBase(), GetOutput(), m_config.GetOutputPath().ToPath(),
                                      m_config.GetTargetFolderName()))
    return RC_File;
  return BaseConverterC::ExportData();
}

bool DxfConverterC::WriteFooter() {
  m_pFile->Close();
  return true;
}

ResultT DxfConverterC::WriteHeader() {
  if (const ResultT result = ChooseCodePage(); result != RC_Ok) return result;
  WriteVariables();
  WriteTables();
  m_pFile->WriteString(0, "SECTION");
  m_pFile->WriteString(2, "BLOCKS");
  if (m_config.IsPointSymbols()) WriteSymbols();
  if (HasPointBlocks()) {
    if (const ResultT result = WritePointBlocks(); result != RC_Ok) return result;
  }
  m_pFile->WriteString(0, "ENDSEC");
  m_pFile->WriteString(0, "SECTION");
  m_pFile->WriteString(2, "ENTITIES");
  return RC_Ok;
}

// ---------------------------------------------------------------- code page

template <class T>
ResultT DxfConverterC::Visit(const std::function<void(T&)>& visit) {
  ODM::DbDatabaseC& job = *m_config.GetJobDataBase();
  ODM::DbTransactionC transaction(&job);
  transaction.Begin(false);
  for (const auto& record : ODM::ExtentC<T>(job).Select()) {
    if (const ResultT result = CheckProgress(); result != RC_Ok) return result;
    if (!record.IsNull()) visit(*record);
  }
  return RC_Ok;
}

// It stands at the top of the file, before the texts that it is for.
ResultT DxfConverterC::ChooseCodePage() {
  std::set<wchar_t> letters;
  const auto add = [&](const StringC& text) {
    for (const wchar_t c : text.str()) {
      if (c > 0x9F) letters.insert(c);
    }
  };
  for (const LabelDefinitionC& label : m_config.GetLabels()) add(label.layerName);
  add(Text(CM_EXP_DXFHYPERLINK_LAUNCHER));
  ResultT result = Visit<ODM::DbAbstractPointC>([&](const auto& point) { add(point.GetPointId()); });
  if (result == RC_Ok) {
    result = Visit<ODM::DbCodeDescriptorC>([&](const auto& code) {
      add(code.GetName());
      add(code.GetDescription());
    });
  }
  if (result == RC_Ok && m_config.IsKindEnabled(LK_Attributes)) {
    result = Visit<ODM::DbCodeAttributeDescriptorC>([&](const auto& attribute) { add(attribute.GetName()); });
    if (result == RC_Ok)
      result = Visit<ODM::DbCodeAttributeInstanceC>([&](const auto& value) { add(value.GetValue().GetString()); });
  }
  m_pFile->SetCodePage(CodePageC(letters));
  return result;
}

// ---------------------------------------------------------------- what stands before the entities

void DxfConverterC::WriteVariables() {
  DxfFileC& file = *m_pFile;
  const auto variable = [&file](const char* name) -> DxfFileC& {
    file.WriteString(9, name);
    return file;
  };
  const GMP::ExtentC& extent = m_config.GetDataInfo().GetExtent();
  GMP::ExtentC drawn;  // a turned axis exchanges the corners
  drawn.Add(Mirror(extent.GetMin()));
  drawn.Add(Mirror(extent.GetMax()));
  const auto corner = [&](const GMP::VertexC& place) { return GMP::VertexC(place.GetX(), place.GetY(), 0); };
  const GMP::VertexC low = corner(drawn.GetMin()), high = corner(drawn.GetMax());
  const double size = m_config.GetSymbolSize();

  file.WriteString(0, "SECTION");
  file.WriteString(2, "HEADER");
  variable("$ACADVER").WriteString(1, "AC1009");
  if (!file.GetCodePage().empty()) variable("$DWGCODEPAGE").WriteString(3, file.GetCodePage());
  variable("$EXTMIN").WritePoint(low);
  variable("$EXTMAX").WritePoint(high);
  variable("$LIMMIN").WritePoint(low, false);
  variable("$LIMMAX").WritePoint(high, false);
  variable("$LTSCALE").WriteReal(40, size);
  variable("$ATTMODE").WriteInteger(70, 1);
  variable("$FILLMODE").WriteInteger(70, 1);
  variable("$TEXTSIZE").WriteReal(40, 2 * size);
  variable("$TEXTSTYLE").WriteString(7, "STANDARD");
  variable("$CELTYPE").WriteString(6, "BYLAYER");
  variable("$PLINEGEN").WriteInteger(70, 1);
  variable("$CECOLOR").WriteInteger(62, 0);
  variable("$LUNITS").WriteInteger(70, 2);
  variable("$LUPREC").WriteInteger(70, 3);
  variable("$AUPREC").WriteInteger(70, 4);
  variable("$ANGBASE").WriteReal(50, 0);
  variable("$ANGDIR").WriteInteger(70, 0);
  variable("$PDMODE").WriteInteger(70, m_config.IsPointSymbols() ? 0 : 2);
  variable("$PDSIZE").WriteReal(40, size);
  variable("$PLINEGEN").WriteInteger(70, 1);
  variable("$MEASUREMENT").WriteInteger(70, 1);
  file.WriteString(0, "ENDSEC");
}

void DxfConverterC::WriteTables() {
  DxfFileC& file = *m_pFile;
  file.WriteString(0, "SECTION");
  file.WriteString(2, "TABLES");
  file.WriteTableHead("LTYPE");
  file.WriteInteger(70, int(std::size(LINE_TYPES)));
  for (const auto& [name, entry] : LINE_TYPES) {
    file.WriteString(0, "LTYPE");
    file.WriteString(2, name);
    file.WriteString(70, entry);
  }
  file.WriteString(0, "ENDTAB");
  if (IsWithImages()) {  // whose data the links are
    file.WriteTableHead("APPID");
    file.WriteInteger(70, 2);
    file.WriteString(0, "APPID");
    file.WriteString(2, "PE_URL");
    file.WriteInteger(70, 0);
    file.WriteString(0, "ENDTAB");
  }
  file.WriteString(0, "ENDSEC");
}

void DxfConverterC::WriteSymbols() {
  const double size = m_config.GetSymbolSize();
  const DxfAttributesC plain;
  for (const SymbolT& symbol : SYMBOLS) {
    BlockC block(StringC(symbol.name), {0, 0, 0});
    if (symbol.hasPoint) block.Add(std::make_unique<DxfPointC>(GMP::VertexC(0, 0, 0), plain));
    for (size_t i = 1; i < symbol.corners.size(); ++i) {
      const auto [x1, y1] = symbol.corners[i - 1];
      const auto [x2, y2] = symbol.corners[i];
      block.Add(
          std::make_unique<DxfLineC>(GMP::VertexC(x1 * size, y1 * size), GMP::VertexC(x2 * size, y2 * size), plain));
    }
    for (const bool clockwise : {true, false}) {
      GMP::CircularArcC half;
      if (symbol.corners.empty() && half.Create({-size, 0}, {size, 0}, size, clockwise) >= 0)
        block.Add(std::make_unique<DxfArcC>(half, plain));
    }
    block.Write(*m_pFile);
  }
}
}
