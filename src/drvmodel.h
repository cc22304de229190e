// All that a host uses of drvmodel, the model of print settings.
#pragma once

#include "datamodel/attributes/attributeid.h"
#include "datamodel/datamodeldll/attributestringconverter.h"
#include "datamodel/dictionaries/pagesizedictionary.h"
