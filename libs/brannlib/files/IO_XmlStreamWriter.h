#pragma once
#include "base/Std.h"
#include "brannlib/files/IO_StreamWriter.h"

namespace IO {
// Writes an XML file in one pass, without a tree in memory.
class XmlStreamWriterC : public StreamWriterC {
 public:
  enum StyleT { XS_Data, XS_Page };  // empty elements end with "/>" or, for HTML pages, with " />"

  explicit XmlStreamWriterC(const StringC& path, StyleT = XS_Data);  // creates the file at once
  // <?xml version="1.0" encoding="UTF-8"?> and a line end
  XmlStreamWriterC& WriteHeader();
  XmlStreamWriterC& StartElement(const char* name);
  XmlStreamWriterC& EndElement();
  void EndAllElements();

  // Behind StartElement. Takes bool, integers, double, StringC, wide and narrow text; nothing else compiles.
  template <class T>
  XmlStreamWriterC& WriteAttribute(const char* name, const T& value) {
    if constexpr (std::is_same_v<T, bool>)
      return PutAttribute(name, value ? "true" : "false");
    else if constexpr (std::is_integral_v<T>)
      return PutAttribute(name, std::to_string(value));
    else if constexpr (std::is_floating_point_v<T>)
      return WriteAttribute(name, static_cast<double>(value), 6);
    else if constexpr (std::is_convertible_v<const T&, StringC>)
      return PutAttribute(name, Escape(StringC(value)));
    else
      return PutAttribute(name, Escape(StringC(static_cast<const char*>(value))));
  }

  // Else a number has six decimals. An undefined one gives an empty value.
  XmlStreamWriterC& WriteAttribute(const char* name, double, int decimals);

  XmlStreamWriterC& WriteAttribute(const char* name, const std::string& narrow) {
    return PutAttribute(name, Escape(StringC(narrow)));
  }

  XmlStreamWriterC& WriteText(const StringC&);  // escaped
  std::string TagToClose() const;               // the innermost open element; "": none
  static std::string XmlName(const StringC&);   // a legal name made from a text of the user's
  void Close() override;                        // ends what is open, then the file

 private:
  static std::string Escape(const StringC&, bool attribute = true);
  XmlStreamWriterC& PutAttribute(const char* name, std::string_view escaped);
  void EndStartTag(const char* end);
  StyleT m_style;
  std::vector<std::string> m_open;
  bool m_isTagOpen = false;
};
}
