#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "base/RefCount.h"

namespace SDI {
class DisplayAttributesC {  // How the map draws a line or area
 public:
  enum LineStyleT { LS_Solid=0, LS_Dash=1, LS_Dot=2, LS_DashDot=3, LS_DashDotDot=4 };
  uint32_t GetColour() const;                  // 0xRRGGBB
  void SetColour(uint32_t);
  LineStyleT GetLineStyle() const;  int GetLineWidth() const;         // new lines get 1
  void SetLineStyle(int);  void SetLineWidth(int);
  uint32_t GetAreaColour() const;   int GetAreaStyle() const;         // new lines get 16 (no fill pattern)
  void SetAreaColour(uint32_t);  void SetAreaStyle(int);
};

class ImgImageC : public UTL::RefCounterC {
 public:
  enum FileKindT { FK_Jpg=1, FK_Tif=2, FK_Raw=3, FK_Bmp=4, FK_Mpg=5, FK_Avi=6 };
  StringC GetFileName() const;  FileKindT GetFileKind() const;        // the name without extension
  void SetFileName(const StringC&);  void SetFileKind(int);
  static std::string ExtensionOf(int fileKind);                       // ".jpg", ".tif", ".raw", ".bmp", ".mpg", ".avi"
  double GetTime() const;  StringC GetName() const;  double GetHzDirection() const;  int GetFlag() const;   // name of the application
  void SetTime(double);  void SetName(const StringC&);  void SetHzDirection(double);  void SetFlag(int);
};
class ScanC : public UTL::RefCounterC {  // The points lie in an .sdb file
 public: StringC GetName() const;  double GetTime() const;  int GetState() const;  uint32_t GetPointCount() const;  StringC GetScanDataFilePath() const, GetScanDataFileName() const;  // state 1 defined, 2 measured
  void SetName(const StringC&);  void SetTime(double);  void SetState(int);  void SetPointCount(uint32_t);  void SetScanDataFilePath(const StringC&);
  void SetScanDataFileName(const StringC&);
};
}
