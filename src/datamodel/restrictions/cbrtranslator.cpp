/*
 * Reads a printer's reply about restrictions into a Settings tree. NoteArrival can mark the raw
 * reply beforehand with the time at which it came. The import then checks the root, takes that
 * time or else the present one into arrival_, and leaves the rest to the base class.
 */
#include "datamodel/restrictions/cbrtranslator.h"

#include "datamodel/translators/filters/policyfilters.h"
#include "datamodel/translators/xml/kpifparseexception.h"
#include "datamodel/translators/xml/xmloutputcallbacks.h"

namespace drv {

namespace {

constexpr char kRoot[] = "GetPrintContextBasedRestrictionsResponse";
// Written by NoteArrival and read by the import. If the name changed, replies noted under the old
// one would count as having just come.
constexpr char kArrival[] = "arrival";
constexpr XmlDocumentKind kReply{
    .driverData = DriverVersionAttributes::KODD_CBR,
    .emptyDocument = R"(<?xml version="1.0" encoding="UTF-8"?>)"
                     "\n"
                     R"(<GetPrintContextBasedRestrictionsResponse vrax-version="2.06" version="2.0" )"
                     R"(xml:lang="en-US" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance"> )"
                     R"(</GetPrintContextBasedRestrictionsResponse>)",
    .hasEmptyTexts = false};

}  // namespace

CbrTranslator::CbrTranslator(Settings& restrictions)
    : AttributeTranslatorForXml(std::make_unique<CbrAttributeFilter>(restrictions.GetFeaturePolicies(),
                                                                     IOECONTEXT_EXCLUSIVE, IOEFE_INCLUSIVE),
                                restrictions, kReply) {}

// The marked document is written to a buffer of its own and takes the place of `reply` as the last
// step. A parser error or a wrong root thus leaves the caller's bytes as they were.
bool CbrTranslator::NoteArrival(ByteBuffer& reply) try {
    MicrosoftXmlParser parser("restrictions", false);
    parser.parse(reply.getLpbyte(), reply.size());
    XmlDomElement root = parser.getDocument().GetDocumentElement();
    if (!root.Exists() || root.GetName() != kRoot) return false;
    root.SetAttribute(kArrival, UtcTime::Now().GetAsIso8601String());
    ByteBuffer noted;
    XmlOutputBufferCallback output(noted);
    parser.convertToXmlStream(output);
    reply = std::move(noted);
    return true;
} catch (ExceptionXml const&) {
    return false;
}

// An error page may be a document, too. It must not look like a reply that restricts nothing.
void CbrTranslator::ImportDomTreeIntoDestinations(XmlDomElement const& root,
                                                  DriverVersionAttributes const& version,
                                                  ImportOptions const& options) {
    // Thrown before arrival_ is touched, so GetArrival still tells of the reply before this one.
    if (root.GetName() != kRoot)
        throw KpifParseException(KpifParseException::kUnreadable,
                                 "CbrTranslator::ImportDomTreeIntoDestinations",
                                 "settings: this is no reply about restrictions");
    CKString arrival;
    // A note that can't be read as a time counts like a missing one.
    if (!root.GetAttribute(kArrival, arrival) || !arrival_.SetWithIso8601String(arrival))
        arrival_ = UtcTime::Now();
    AttributeTranslatorForXml::ImportDomTreeIntoDestinations(root, version, options);
}

}  // namespace drv
