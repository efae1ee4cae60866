/*
 * Describes what accompanies a job's geometry: the drawing style of lines and areas, pictures, and
 * scans whose points are kept in files. The records hold names and properties, not the contents of
 * those files. Pictures and scans are reference-counted, while a drawing style is a plain value.
 * Kinds and styles are stored as int and turned into enums on reading, so Visit can pass them as
 * ordinary numbers and unknown ones survive.
 */
#pragma once
#include "base/RefCount.h"
#include "base/Std.h"
#include "base/StringC.h"

namespace SDI {
// How the map draws a line or area.
class DisplayAttributesC {
 public:
  enum LineStyleT : int { LS_Solid = 0, LS_Dash = 1, LS_Dot = 2, LS_DashDot = 3, LS_DashDotDot = 4 };
  // Indexed by LineStyleT, so both lists must keep the same order: 3 is "DashDot".
  static constexpr const char* LINE_STYLES[] = {"Solid", "Dash", "Dot", "DashDot", "DashDotDot"};  // in XML files

  // 0xRRGGBB
  uint32_t GetColour() const { return m_colour; }
  void SetColour(uint32_t v) { m_colour = v; }

  // The cast checks nothing, and a number outside 0 to 4 comes back unchanged; test the range
  // before using it as an index into LINE_STYLES.
  LineStyleT GetLineStyle() const { return LineStyleT(m_lineStyle); }
  void SetLineStyle(int v) { m_lineStyle = v; }

  int GetLineWidth() const { return m_lineWidth; }

  // Area colour and style have no getters; they are read through Visit.
  void SetAreaColour(uint32_t v) { m_areaColour = v; }

  // 16: filled without a pattern
  void SetAreaStyle(int v) { m_areaStyle = v; }

  template <class V>
  void Visit(V& v) {
    v("colour", m_colour);
    v("line_style", m_lineStyle);
    v("line_width", m_lineWidth);
    v("area_colour", m_areaColour);
    v("area_style", m_areaStyle);
  }

 private:
  uint32_t m_colour = 0, m_areaColour = 0;
  // A new value draws a solid line of width 1 and fills without a pattern.
  int m_lineStyle = 0, m_lineWidth = 1, m_areaStyle = 16;
};

// A picture; the file lies beside the job.
class ImgImageC : public UTL::RefCounterC {
 public:
  enum FileKindT : int { FK_Jpg = 1, FK_Tif = 2, FK_Raw = 3, FK_Bmp = 4, FK_Mpg = 5, FK_Avi = 6 };

  // Takes a plain int, so a stored number that no enumerator names can be passed as it is.
  // Together with GetFileName it makes the whole name: "A1" of kind 2 is "A1.tif".
  static std::string ExtensionOf(int fileKind);  // ".jpg", ".tif", ".raw", ".bmp", ".mpg", ".avi"; else ""

  // without extension
  StringC GetFileName() const { return m_fileName; }
  void SetFileName(const StringC& v) { m_fileName = v; }

  // Kinds start at 1; a stored 0 would come back as 0, which FileKindT doesn't name.
  FileKindT GetFileKind() const { return FileKindT(m_fileKind); }
  void SetFileKind(int v) { m_fileKind = v; }

  double GetTime() const { return m_time; }
  void SetTime(double v) { m_time = v; }

  // of the app or page that took it
  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { m_name = v; }

  double GetHzDirection() const { return m_hzDirection; }
  void SetHzDirection(double v) { m_hzDirection = v; }

  int GetFlag() const { return m_flag; }
  void SetFlag(int v) { m_flag = v; }

  // pixels; 0: not known
  int GetWidth() const { return m_width; }
  int GetHeight() const { return m_height; }
  // Sets both sides in one call, so that a width isn't left beside the height of another picture.
  void SetSize(int width, int height) { m_width = width, m_height = height; }

  // Visits the picture's own fields only; the reference count of the base class belongs to the
  // object, not to its value.
  template <class V>
  void Visit(V& v) {
    v("file_name", m_fileName);
    v("file_kind", m_fileKind);
    v("image_time", m_time);
    v("name", m_name);
    v("hz_direction", m_hzDirection);
    v("flag", m_flag);
    v("width", m_width);
    v("height", m_height);
  }

 private:
  StringC m_fileName, m_name;
  int m_fileKind = FK_Jpg, m_flag = 0, m_width = 0, m_height = 0;
  double m_time = 0, m_hzDirection = 0;
};

// A scan; its points lie in a file.
class ScanC : public UTL::RefCounterC {
 public:
  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { m_name = v; }

  double GetTime() const { return m_time; }
  void SetTime(double v) { m_time = v; }

  // 1 defined, 2 measured
  int GetState() const { return m_state; }
  void SetState(int v) { m_state = v; }

  uint32_t GetPointCount() const { return m_pointCount; }
  void SetPointCount(uint32_t v) { m_pointCount = v; }

  StringC GetScanDataFilePath() const { return m_scanDataFilePath; }
  void SetScanDataFilePath(const StringC& v) { m_scanDataFilePath = v; }

  // Path and file name are two separate texts; setting one doesn't alter the other.
  StringC GetScanDataFileName() const { return m_scanDataFileName; }
  void SetScanDataFileName(const StringC& v) { m_scanDataFileName = v; }

  template <class V>
  void Visit(V& v) {
    v("name", m_name);
    v("scan_time", m_time);
    v("state", m_state);
    v("point_count", m_pointCount);
    v("data_path", m_scanDataFilePath);
    v("data_file", m_scanDataFileName);
  }

 private:
  StringC m_name, m_scanDataFilePath, m_scanDataFileName;
  double m_time = 0;
  // 0 until set, which is neither defined nor measured.
  int m_state = 0;
  uint32_t m_pointCount = 0;
};
}
