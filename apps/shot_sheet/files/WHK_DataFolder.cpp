#include "files/WHK_DataFolder.h"

#include "base/Cpi.h"
#include "brannlib/files/Encoding.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/files/IO_StreamWriter.h"

namespace WHK {
namespace {
namespace fs = std::filesystem;
unsigned s_device = CPI::deviceLocalMemory;

// A cut may have left a line without its end; the next one must not become a part of it.
bool EndsInMiddleOfLine(const StringC& path) {
  const auto file = IO::Utils::OpenFile(path, L"rb");
  return file && std::fseek(file.get(), -1, SEEK_END) == 0 && std::fgetc(file.get()) != '\n';
}
}

unsigned DataDeviceInfoC::GetDevice() { return s_device; }
void DataDeviceInfoC::SetDevice(unsigned device) { s_device = device; }

StringC GetDataPath(const StringC& fileName) {
  StringC folder;
  if (!IO::Path::IsValidFileName(fileName) || !CPI::Sensor()->GetPath(s_device, CPI::ftUserAscii, folder)) return {};
  const StringC path = folder + fileName;
  if (IO::File::Exists(path)) return path;
  std::error_code error;
  for (const fs::directory_entry& entry : fs::directory_iterator(folder.ToPath(), error)) {
    const StringC name = StringC::FromPath(entry.path().filename());
    if (name.Compare(fileName, false) == 0) return folder + name;
  }
  return path;
}

bool MakeFile(const StringC& fileName) {
  const StringC path = GetDataPath(fileName);
  return !path.IsEmpty() && IO::Utils::OpenFile(path, L"ab");  // never empties one
}

bool AdditionsC::Append(const StringC& fileName, std::string lines) {
  const StringC path = GetDataPath(fileName);
  if (path.IsEmpty()) return false;
  std::error_code error;
  FileS file{path.ToPath(), fs::file_size(path.ToPath(), error)};
  if (error == std::errc::no_such_file_or_directory)
    file.size.reset();
  else if (error)
    return false;
  if (EndsInMiddleOfLine(path)) lines.insert(0, "\r\n");
  try {
    if (!MakeFile(fileName)) return false;
    IO::StreamWriterC writer(path, false);
    writer.OpenForAppend();
    writer.WriteBytes(lines.data(), lines.size());
    writer.Close();
  } catch (const IO::IOException&) {
    TakeBack(file);
    return false;
  }
  m_files.push_back(std::move(file));
  return true;
}

void AdditionsC::TakeBack(const FileS& file) {
  std::error_code error;
  if (file.size)
    fs::resize_file(file.path, *file.size, error);
  else
    fs::remove(file.path, error);
}

void AdditionsC::Keep() { m_files.clear(); }
AdditionsC::~AdditionsC() { std::for_each(m_files.rbegin(), m_files.rend(), TakeBack); }

std::string EncodeText(const StringC& text) { return IO::FitsWindows1252(text) ? text.ToAscii() : text.ToUtf8(); }
}
