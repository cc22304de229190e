// Which settings have a state, and of which kind.
#include "constraintengine/state/optionfeatureinfo.h"
#include "constraintengine/state/scalarfeatureinfo.h"

namespace drv {

// A null result means that the setting takes no part in constraints, so callers have to check for
// it.
std::unique_ptr<FeatureInfo> FeatureInfo::Create(FeatureIdWithContext const& path,
                                                 ConstraintEngineMkII& engine) {
    FeatureId const feature = path.GetFeatureId();
    if (!FeatureId::DoesFeatureIdExist(feature.GetFeatureEnum())) return nullptr;
    switch (feature.GetSyntax()) {  // of one element, for a list
        case AVTE_BOOLEAN:
            return std::make_unique<BooleanFeatureInfo>(path, engine);
        // A list of collections lands here too, because the syntax is that of one element.
        // ContextFeatureInfo tells the two apart by the path.
        case AVTE_LISTOFATTRIBUTES:
            return std::make_unique<ContextFeatureInfo>(path, engine);
        case AVTE_DIMENSION:
        case AVTE_RANGEOFDIMENSION:
            return std::make_unique<DimensionFeatureInfo>(path, engine);
        case AVTE_INTEGER:
        case AVTE_RANGEOFINTEGER:
            return std::make_unique<IntegerFeatureInfo>(path, engine);
        case AVTE_OPTION:
            // A list of options has the same element syntax as a single option. Only the unique
            // syntax separates them, and they need different classes because a list compares whole
            // sets.
            if (feature.GetUniqueSyntax() == AVTE_LISTOFVALUES)
                return std::make_unique<MultiOptionFeatureInfo>(path, engine);
            return std::make_unique<OptionFeatureInfo>(path, engine);
        case AVTE_STRING:
            return std::make_unique<StringFeatureInfo>(path, engine);
        case AVTE_BYTES:
            return std::make_unique<BytesFeatureInfo>(path, engine);
        case AVTE_DATETIME:
            return std::make_unique<DateTimeFeatureInfo>(path, engine);
        // A syntax without a case above gets no state.
        default:
            return nullptr;
    }
}

}  // namespace drv
