// What all handles do with the parts of the data model that they work with. Only their sources include this.
#pragma once

#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"
#include "datamodel/datamodeldll/services/datamodelfeatureservices.h"
#include "datamodel/featureref/featurerefcomponents.h"
#include "datamodel/transactions/transactionmanager.h"
#include "utilities/firstexception.h"

namespace drv {

// Every change is a transaction, or part of the one that is open. Observers are told before it closes, so one
// undo takes back their answers, too. They may destroy the handle: nothing of it is used once they are told.
// If one of them fails, the caller hears of it when the others have been told and all is settled.
template <class Change>
void ChangeSettings(FeatureRefComponents const& components, Change const& change) {
    DataModelFeatureServices& services = components.services;
    TransactionRef transaction = services.GetOpenTransactionRef();
    FirstException failure;
    failure.Try([&] { change(components.settings); });
    failure.Try([&] { services.NotifyObservers(); });
    transaction.Close(true);
    failure.Close();
}

template <class Node>
Node MakeCapabilitiesNode(FeatureRefComponents const& components, FeatureIdWithContext const& path) {
    return Node(path, components.policies, components.capabilities,
                components.services.GetStateInfoManagerPtr());
}

}  // namespace drv
