#include "base/xmlstream.h"

#include <expat.h>

#include <exception>
#include <istream>
#include <memory>
#include <new>

namespace drv {

namespace {

constexpr int kDeepest = 200;
constexpr int kMostAtOnce = 1 << 14;  // bytes

// What the parser's calls share. It is written in C: no exception may pass through it.
struct Reading {
    XML_Parser parser;
    XmlStreamHandler& handler;
    XmlStreamHandler::Attributes attributes = {};  // of the last element
    int depth = 0;
    std::exception_ptr failure;

    template <class Call>
    void Forward(Call call) {
        if (failure) return;  // a few calls may still come after the parser was stopped
        try {
            call();
        } catch (...) {
            failure = std::current_exception();
            XML_StopParser(parser, XML_FALSE);
        }
    }
};

void XMLCALL Start(void* data, XML_Char const* name, XML_Char const** attributes) {
    auto& reading = *static_cast<Reading*>(data);
    if (++reading.depth > kDeepest) {
        XML_StopParser(reading.parser, XML_FALSE);
        return;
    }
    reading.Forward([&] {
        reading.attributes.clear();
        for (; *attributes; attributes += 2) reading.attributes.emplace_back(attributes[0], attributes[1]);
        reading.handler.StartElement(name, reading.attributes);
    });
}

void XMLCALL End(void* data, XML_Char const* name) {
    auto& reading = *static_cast<Reading*>(data);
    --reading.depth;
    reading.Forward([&] { reading.handler.EndElement(name); });
}

void XMLCALL Text(void* data, XML_Char const* text, int length) {
    auto& reading = *static_cast<Reading*>(data);
    reading.Forward([&] { reading.handler.Text({text, static_cast<std::size_t>(length)}); });
}

void XMLCALL RefuseDocumentType(void* data, XML_Char const*, XML_Char const*, XML_Char const*, int) {
    XML_StopParser(static_cast<Reading*>(data)->parser, XML_FALSE);
}

// The document ended before its root did.
bool IsCutOff(XML_Error error) {
    return error == XML_ERROR_NO_ELEMENTS || error == XML_ERROR_UNCLOSED_TOKEN ||
           error == XML_ERROR_PARTIAL_CHAR || error == XML_ERROR_UNCLOSED_CDATA_SECTION;
}

}  // namespace

bool ReadXmlStream(std::istream& document, XmlStreamHandler& handler) {
    std::unique_ptr<XML_ParserStruct, decltype(&XML_ParserFree)> const parser(XML_ParserCreate(nullptr),
                                                                              &XML_ParserFree);
    if (!parser) throw std::bad_alloc();
    Reading reading{.parser = parser.get(), .handler = handler, .failure = nullptr};
    XML_SetUserData(parser.get(), &reading);
    XML_SetElementHandler(parser.get(), &Start, &End);
    XML_SetCharacterDataHandler(parser.get(), &Text);
    XML_SetStartDoctypeDeclHandler(parser.get(), &RefuseDocumentType);

    bool isGood = true;
    for (bool isLast = false; isGood && !isLast;) {
        void* const piece = XML_GetBuffer(parser.get(), kMostAtOnce);
        if (!piece) throw std::bad_alloc();
        document.read(static_cast<char*>(piece), kMostAtOnce);
        isLast = !document;
        auto const size = static_cast<int>(document.gcount());
        isGood = !document.bad() && (XML_ParseBuffer(parser.get(), size, isLast) == XML_STATUS_OK ||
                                     (isLast && IsCutOff(XML_GetErrorCode(parser.get()))));
    }
    if (reading.failure) std::rethrow_exception(reading.failure);
    return isGood;
}

}  // namespace drv
