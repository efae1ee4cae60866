#pragma once
#include "base/Std.h"
#include "base/StringC.h"

// The text files of a survey lie in the data folder of one device.
namespace WHK {
// The device that the user chose; the internal memory at first.
class DataDeviceInfoC {
 public:
  static unsigned GetDevice();
  static void SetDevice(unsigned);
};

// Of a file in that folder. One whose name differs only in case is found, too. Empty: the device is missing, or the
// name leads out of the folder.
StringC GetDataPath(const StringC& fileName);

// An empty one when there is none. False: it cannot be written to.
bool MakeFile(const StringC& fileName);

// Lines for the ends of text files. They belong together: all of them are written, or none.
class AdditionsC {
 public:
  AdditionsC() = default;
  ~AdditionsC();  // takes back what was not kept
  AdditionsC(const AdditionsC&) = delete;
  AdditionsC& operator=(const AdditionsC&) = delete;

  // On the device when it returns. False: the file is as before.
  bool Append(const StringC& fileName, std::string lines);
  void Keep();

 private:
  struct FileS {
    std::filesystem::path path;
    std::optional<uintmax_t> size;  // none: there was no such file
  };
  static void TakeBack(const FileS&);
  std::vector<FileS> m_files;
};

// As the files of a survey have it: plain letters of the West, else UTF-8.
std::string EncodeText(const StringC&);
}
