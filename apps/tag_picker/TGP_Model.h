#pragma once
#include "TGP_Config.h"
#include "file/TGP_CodeFile.h"
#include "gui/Model.h"

namespace TGP {
class TGPModelC : public GUI::ModelC {
 public:
  explicit TGPModelC(ConfigModelC* config) : m_config(config) {}
  ConfigModelC& GetConfigModel() const { return *m_config; }
  CodeFileC codeFile;
  NextMenuT next;                // a procedure has ended with it
  std::map<int, StringC> words;  // 41 to 49 of free codes, 71 to 79 of point codes; kept while the app runs

  StringC GetPathToFile() const;  // the chosen one, or "code.ocf" of the default device; "" when it is not there
  bool ReadCodeFile();            // false: ShowFileError tells why
  void ShowFileError() const;

 private:
  Ptr<ConfigModelC> m_config;
};
}
