#pragma once
#include <any>

#include "base/RefCount.h"
#include "base/Std.h"
#include "base/StringC.h"

namespace XML {
class DocObjectC : public virtual RGCRefCntC {};

// An element of an XML file. A reader makes one for each tag, of the class that was registered for it, so that a large
// file is read without holding all of it.
class XMLDocObjectC : public DocObjectC {
 public:
  XMLDocObjectC();
  ~XMLDocObjectC() override;

  virtual std::string GetTag() const;
  virtual void SetTag(const char*);
  virtual const StringC* GetAttribute(const char* name) const;  // null: it has none
  virtual void SetAttribute(const char* name, const StringC& value);
  virtual StringC GetText() const;  // there before the children are read
  virtual void SetText(const StringC&);
  const std::vector<Ptr<XMLDocObjectC>>& GetChildren() const;
  virtual void AddChild(Ptr<XMLDocObjectC>);

  virtual bool Write(class WriterC&) const;  // with all below it
  class ReaderC* GetReader() const;          // null: no reader made it
  virtual void SetReaderValue(int);          // the reader tells the element's depth

 private:
  friend class ReaderC;
  struct OriginT;  // where the reader made it
  std::string m_tag;
  StringC m_text;
  std::vector<std::pair<std::string, StringC>> m_attributes;
  std::vector<Ptr<XMLDocObjectC>> m_children;
  std::shared_ptr<OriginT> m_origin;
};

// For an app's own elements, whatever their tags.
class AnyXMLDocObjectC : public XMLDocObjectC {};

using FactoryT = XMLDocObjectC* (*)();

// Reads a file one element at a time: the root, then the children of those elements that matter.
class ReaderC {
 public:
  explicit ReaderC(const StringC& path = {});
  ~ReaderC();

  // Which class an element of that tag gets; null: the default again.
  void Register(const char* tag, FactoryT);
  void SetDefault(FactoryT);
  // For what makes a file large: each element of that tag is handed over as soon as it is read, with all below it, and
  // is gone when `take` returns. What `take` puts into `kept` stays with the element around it, for GetKept.
  using TakeT = std::function<void(const Ptr<XMLDocObjectC>& element, std::any& kept)>;
  void TakeEach(const char* tag, TakeT);
  std::any& GetKept(const XMLDocObjectC& parent);  // empty: none of its children was taken

  Ptr<XMLDocObjectC> ReadRoot();  // empty: the file is missing or damaged, and GetError tells why
  Ptr<XMLDocObjectC> ReadText(std::string_view document);  // the same without a file, for messages
  Ptr<XMLDocObjectC> FirstChild(const XMLDocObjectC& parent);
  Ptr<XMLDocObjectC> NextChild(const XMLDocObjectC& parent);
  StringC GetError() const;
  void Close();
  ReaderC(const ReaderC&) = delete;
  ReaderC& operator=(const ReaderC&) = delete;

 private:
  friend class XMLDocObjectC;
  struct StateT;
  Ptr<XMLDocObjectC> Make(void* node, int depth);
  bool Take(void* node);
  std::shared_ptr<StateT> m;
};

// Writes a file: root->Write(writer). It is there when that has answered true.
class WriterC {
 public:
  explicit WriterC(const StringC& path);
  bool IsOpen() const;
  ~WriterC();

 private:
  friend class XMLDocObjectC;
  struct StateT;
  std::shared_ptr<StateT> m;
};

std::string EscapeUtf8(std::wstring_view);                                              // & < > " '
constexpr const char* TES_SCHEMA_BASE = "http://schema.tessel.example/schema/TesXML-";  // the version follows: "1.8"
}
