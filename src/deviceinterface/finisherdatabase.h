// What finishers and hole punches can do with paper. A host makes a database for a printer and asks it which
// finishings the installed units offer. Units and finishings are numbers of the vocabulary: the units values
// of "installable-output-delivery-unit-actual" and "installable-hole-punch-unit-actual", the finishings of
// "finishings". Once filled, a database may be read by any thread.
#pragma once

#include <map>
#include <vector>

#include "base/xml.h"
#include "datamodel/attributes/datamodelids.h"

namespace drv {

class ProductData;

class FinisherDBEntry {
public:
    explicit FinisherDBEntry(tagValueEnum unit) noexcept : unit_(unit) {}

    void addFinishingValue(tagValueEnum finishing);
    void setSupportForCustomFinishing() noexcept { abilities_ |= kCustomFinishing; }  // by templates

    tagValueEnum getUnit() const noexcept { return unit_; }
    bool doesSupportValue(tagValueEnum finishing) const;
    bool doesSupportStaple() const noexcept { return Has(kStaple); }  // but for staples in the middle
    bool doesSupport1Staple() const noexcept { return Has(kOneStaple); }
    bool doesSupport2Staple() const noexcept { return Has(kTwoStaples); }
    bool doesSupport4Staple() const noexcept { return Has(kFourStaples); }
    bool doesSupportCenterStaple() const noexcept { return Has(kCentreStaple); }
    bool doesSupportPunch() const noexcept { return Has(kPunch); }
    bool doesSupportCoilPunch() const noexcept { return Has(kCoilPunch); }
    bool doesSupportFold() const noexcept { return Has(kFold); }
    bool doesSupportBooklet() const noexcept { return Has(kBooklet); }
    bool doesSupportBookletMaker() const noexcept { return Has(kBookletMaker); }
    bool doesSupportBind() const noexcept { return Has(kBind); }
    bool doesSupportZFold() const noexcept { return Has(kZFold); }
    bool doesSupportCustomFinishing() const noexcept { return Has(kCustomFinishing); }

    static bool isStaplingValue(tagValueEnum finishing) noexcept;
    void getSupportedStaplingValues(std::vector<tagValueEnum>& finishings) const;  // adds them

    enum Ability : std::uint16_t {
        kStaple = 1 << 0,
        kOneStaple = 1 << 1,
        kTwoStaples = 1 << 2,
        kFourStaples = 1 << 3,
        kCentreStaple = 1 << 4,
        kPunch = 1 << 5,
        kCoilPunch = 1 << 6,
        kFold = 1 << 7,
        kBooklet = 1 << 8,
        kBookletMaker = 1 << 9,
        kBind = 1 << 10,
        kZFold = 1 << 11,
        kCustomFinishing = 1 << 12,
    };

private:
    bool Has(Ability ability) const noexcept { return abilities_ & ability; }

    std::vector<tagValueEnum> finishings_;  // in the order of the file
    tagValueEnum unit_;
    std::uint16_t abilities_ = 0;
};

class FinisherDBPunchEntry {
public:
    explicit FinisherDBPunchEntry(tagValueEnum unit) noexcept : unit_(unit) {}

    void addFinishingValue(tagValueEnum finishing) { finishings_.push_back(finishing); }

    tagValueEnum getUnit() const noexcept { return unit_; }
    bool doesSupportPunch() const noexcept { return !finishings_.empty(); }
    bool doesSupportPunchOn() const;  // without a choice of holes
    bool doesSupportValue(tagValueEnum finishing) const;

private:
    std::vector<tagValueEnum> finishings_;
    tagValueEnum unit_;
};

class FinisherDatabase {
public:
    virtual ~FinisherDatabase() = default;

    // Adds the units of the product's finishers.xml or, when it has none, of the one that is installed with
    // this library. Units that are there already stay. False when there is no such document or it can't be
    // read.
    bool initialize(ProductData const& product);

    // Null for a unit that isn't there. An entry lives as long as the database.
    FinisherDBEntry const* getFinisher(tagValueEnum unit) const;
    FinisherDBPunchEntry const* getPuncher(tagValueEnum unit) const;

protected:
    void buildFinisherDBEntries(XmlDomNode const& root);

private:
    std::map<tagValueEnum, FinisherDBEntry> finishers_;
    std::map<tagValueEnum, FinisherDBPunchEntry> punchers_;
};

}  // namespace drv
