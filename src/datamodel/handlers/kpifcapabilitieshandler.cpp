/*
 * Turns the number in the product's description into a row of a table, and states the groups of
 * settings in that row as members of the job ticket. The description comes from the host. Without
 * a host, a product or a number that the table knows, nothing is stated, not even the ticket
 * itself. What is stated merges with what the integrator already holds.
 */
#include "datamodel/handlers/kpifcapabilitieshandler.h"

#include "base/product.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kTicket = FeatureNamed("kdrv-print-kpif");

constexpr tagFeatureEnum kInsertsAndExceptions[] = {FeatureNamed("insert-sheet"),
                                                    FeatureNamed("page-overrides")};
constexpr tagFeatureEnum kCovers[] = {FeatureNamed("cover-back"), FeatureNamed("cover-front")};
constexpr tagFeatureEnum kAccount[] = {
    FeatureNamed("hold-for-authentication"), FeatureNamed("job-originating-user-domain"),
    FeatureNamed("job-originating-user-name"), FeatureNamed("requesting-user-name")};

// By the number that a product's description stands for, from 1 on. The first says nothing of single
// settings: that printer takes them all.
struct TicketAttributes {
    bool hasInsertsAndExceptions, hasCovers, hasOrderCount, hasAccount;
};
// The position of a row is its number, so rows can't be moved, and a further type goes at the end.
constexpr TicketAttributes kTypes[] = {
    {false, false, false, false}, {true, false, false, false}, {true, true, false, false},
    {true, true, true, false},    {true, false, true, false},  {true, true, false, true},
};

}  // namespace

void KpifCapabilitiesHandler::IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) {
    ProductData const* const product = host_ ? host_->GetProductData() : nullptr;
    if (!product) return;
    std::int32_t const type = ProductData::GetPrintKcptAttributesType(product->GetInfo(kTicketAttributes));
    // Numbers count from 1, the table from 0: 4 reads kTypes[3], which has inserts, covers and the
    // order count but no account. 0 and 7 have no row and must be stopped before the index is
    // used.
    if (type < 1 || type > static_cast<std::int32_t>(std::size(kTypes))) return;
    TicketAttributes const& attributes = kTypes[type - 1];

    ICapabilitiesIntegrator& capabilities = integrator.GetCapabilitiesIntegrator();
    capabilities.AddSupportedFeature({}, kTicket, kMergeItems);
    std::vector<FeatureId> members;
    // Takes the arrays by reference to their own type, as they differ in length.
    auto const add = [&](auto const& features) {
        members.insert(members.end(), std::begin(features), std::end(features));
    };
    if (attributes.hasCovers) add(kCovers);
    if (attributes.hasInsertsAndExceptions) add(kInsertsAndExceptions);
    if (attributes.hasAccount) add(kAccount);
    if (attributes.hasOrderCount) members.emplace_back(kMediaCollection);
    // For type 1 the list is empty, and the ticket is stated without members.
    capabilities.AddListOfFeaturesSupportedCapability(kTicket, members, kMergeItems);
    if (attributes.hasOrderCount)  // of the paper nothing else
        capabilities.AddSupportedFeature({kMediaCollection, kTicket}, FeatureNamed("media-order-count"),
                                         kMergeItems);
}

}  // namespace drv
