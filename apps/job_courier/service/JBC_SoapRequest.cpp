#include "service/JBC_SoapRequest.h"

#include <fstream>
#include <sstream>

#include "model/JBC_Installation.h"

namespace JBC {
namespace {
constexpr const char *ENVELOPE = "http://schemas.xmlsoap.org/soap/envelope/",
                     *INSTANCE = "http://www.w3.org/2001/XMLSchema-instance";
constexpr const char* SECRETS[] = {"User_Password", "Security_Token"};

std::string Escape(std::string_view text) {
  std::string escaped;
  for (const char c : text) {
    if (c == '&')
      escaped += "&amp;";
    else if (c == '<')
      escaped += "&lt;";
    else if (c == '>')
      escaped += "&gt;";
    else
      escaped += c;
  }
  return escaped;
}

std::string FormatPlainElement(const std::string& name, const std::string& text) {
  return "<" + name + ">" + Escape(text) + "</" + name + ">\n";
}
std::string FormatElement(const std::string& prefix, const std::string& name, const std::string& text) {
  return FormatPlainElement(prefix + ":" + name, text);
}
// A height that nobody knows is sent as 0.
std::string FormatRealElement(const std::string& prefix, const std::string& name, double value) {
  char text[64];
  std::snprintf(text, sizeof text, "%.6f", std::isnan(value) ? 0.0 : value);
  return FormatElement(prefix, name, text);
}

// In pieces: a job may be large.
bool WriteFile(std::ostream& out, const std::filesystem::path& path) {
  constexpr size_t piece = 3 << 16;  // of groups of three: nothing is filled up before the end
  std::ifstream file(path, std::ios::binary);
  std::string bytes(piece, '\0');
  if (!file) return false;
  while (file.read(bytes.data(), std::streamsize(piece)), file.gcount() > 0)
    out << EncodeBase64({bytes.data(), size_t(file.gcount())});
  return file.eof() && !file.bad();
}
}

std::string EncodeBase64(std::string_view bytes) {
  constexpr const char* letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  for (size_t i = 0; i < bytes.size(); i += 3) {
    const size_t count = std::min<size_t>(bytes.size() - i, 3);
    unsigned group = 0;
    for (size_t k = 0; k < 3; ++k) group = group << 8 | (k < count ? static_cast<unsigned char>(bytes[i + k]) : 0u);
    for (size_t k = 0; k < 4; ++k) text += k <= count ? letters[group >> (18 - 6 * k) & 63] : '=';
  }
  return text;
}

std::string FormatCoordinates(const std::vector<TaskPoint>& points) {
  std::string text;
  for (const TaskPoint& point : points)
    text += "<d4p1:Coordinate>\n" + FormatElement("d4p1", "Point_ID", point.id.ToUtf8()) +
            FormatElement("d4p1", "Point_Type", point.code.ToUtf8()) +
            FormatRealElement("d4p1", "Point_X", point.staked.easting) +
            FormatRealElement("d4p1", "Point_Y", point.staked.northing) +
            FormatRealElement("d4p1", "Point_Z", point.staked.height) + "</d4p1:Coordinate>\n";
  return text;
}

void SoapRequest::HideSecrets() {
  for (auto& [name, value] : parameters)
    if (std::ranges::find(SECRETS, name) != std::end(SECRETS)) value.clear();
}

std::string SoapRequest::FormatShort(const ServiceContractS& contract) const {
  std::ostringstream out;
  out << "<soapenv:Envelope xmlns:soapenv=\"" << ENVELOPE << "\" xmlns:tem=\"" << contract.targetNamespace
      << "\">\n<soapenv:Header/>\n<soapenv:Body>\n<tem:" << operation << ">\n";
  for (const auto& [name, value] : parameters) out << FormatElement("tem", name, value);
  out << "</tem:" << operation << ">\n</soapenv:Body>\n</soapenv:Envelope>\n";
  return out.str();
}

bool SoapRequest::WriteEnvelope(std::ostream& out, const ServiceContractS& contract, std::string& failed) const {
  const std::string namespaces =
      std::string(" xmlns:d4p1=\"") + contract.dataNamespace + "\" xmlns:i=\"" + INSTANCE + "\">\n";
  out << "<soapenv:Envelope xmlns:soapenv=\"" << ENVELOPE << "\" xmlns:tem=\"" << contract.targetNamespace
      << "\" xmlns:sdd=\"" << contract.dataNamespace << "\">\n<soapenv:Header/>\n<soapenv:Body>\n<" << operation
      << " xmlns=\"" << contract.targetNamespace << "\">\n";
  for (const auto& [name, value] : parameters) out << FormatPlainElement(name, value);
  out << "<Attachments" << namespaces;
  for (size_t i = 0; i < attachments.size(); ++i) {
    const std::string& name = attachments[i].name;
    const size_t extension = std::min(name.rfind('.'), name.size());
    out << "<d4p1:Attachment_Data>\n"
        << FormatElement("d4p1", "Attachment_ID", std::to_string(i))
        << FormatElement("d4p1", "Description", name.substr(0, extension))
        << FormatElement("d4p1", "Document_Type_ID", "0") << "<d4p1:File_Data>";
    if (!WriteFile(out, attachments[i].path)) {
      failed = attachments[i].name;
      return false;
    }
    out << "</d4p1:File_Data>\n"
        << FormatElement("d4p1", "File_Type", name.substr(extension)) << "</d4p1:Attachment_Data>\n";
  }
  out << "</Attachments>\n";
  if (!coordinates.empty()) out << "<Coordinates" << namespaces << coordinates << "</Coordinates>\n";
  out << "</" << operation << ">\n</soapenv:Body>\n</soapenv:Envelope>";
  return out.flush().good();
}
}
