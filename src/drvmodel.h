// All that a host uses of drvmodel, the model of print settings.
#pragma once

// The vocabulary: settings, their values and capabilities, page sizes and their names.
#include "base/product.h"
#include "datamodel/attributes/attributeid.h"
#include "datamodel/attributes/featureidlist.h"
#include "datamodel/attributes/nestedattributeid.h"
#include "datamodel/datamodeldll/identifiers/attributestringconverter.h"
#include "datamodel/dictionaries/featuretable.h"
#include "datamodel/dictionaries/pagesizedictionary.h"
#include "datamodel/dictionaries/valuetable.h"
#include "datamodel/dictionaries/vocabulary.h"

// Values that all processes share: an administrator's choices, and what a host keeps.
#include "base/registrykey.h"

// What settings hold.
#include "datamodel/attributes/attributevaluefactory.h"
#include "datamodel/attributes/listofattributes.h"
#include "datamodel/attributes/listofvalues.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"

// A data model: how it is started, what its sources state, and the handles through which settings are read
// and changed.
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/enginehost/mediaconditions.h"
#include "datamodel/datamodeldll/manager/datamodelmanager.h"
#include "datamodel/datamodeldll/services/datasource.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/namedpaper/namedpaperservices.h"
#include "datamodel/restrictions/cbrservices.h"
#include "datamodel/specialpages/specialpagesservices.h"

// Trees of settings, who hears of their changes, and undo.
#include "datamodel/datamodeldll/capabilities/statusfeaturemanager.h"
#include "datamodel/datamodeldll/settings/driverversionattributes.h"
#include "datamodel/datamodeldll/settings/listsettingsreferences.h"
#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/datamodeldll/settings/supportedfeaturenotificationmanager.h"
#include "datamodel/datamodeldll/settings/translatorupgradeservices.h"
#include "datamodel/notifications/notificationbundle.h"
#include "datamodel/observermanager/featurechangeobservermanager.h"
#include "datamodel/transactions/transactionmanager.h"

// Settings that come and go as attribute bytes, or from other trees.
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "datamodel/translators/filters/attributefilterfactory.h"
#include "datamodel/translators/settingsimporter.h"
#include "datamodel/translators/settingsintersecter.h"
#include "datamodel/translators/xml/kcaptranslator.h"
#include "datamodel/translators/xml/kpifparseexception.h"
#include "datamodel/translators/xml/kpiftranslator.h"

// Constraints between settings.
#include "constraintengine/conditions/calculatedcondition.h"
#include "constraintengine/conditions/compoundconditions.h"
#include "constraintengine/conditions/simplecondition.h"
#include "constraintengine/conditions/valueconditions.h"
#include "constraintengine/engine/constraintengine.h"
#include "constraintengine/engine/constraintenginehost.h"
#include "constraintengine/engine/stateinfomanager.h"
#include "constraintengine/stating/constraintmkiidefinition.h"
#include "constraintengine/stating/constraintsintegrator.h"
#include "constraintengine/xml/rulecheck.h"
#include "constraintengine/xml/xmlconstraintservices.h"

// The printer.
#include "deviceinterface/autoconfigmapping.h"
#include "deviceinterface/devcapinterface.h"
#include "deviceinterface/deviceinterface.h"
#include "deviceinterface/finisherdatabase.h"
#include "deviceinterface/mpkupdatehandler.h"
#include "platform/spooler.h"
