// The messages that tell the user why constraints disable a setting. Constraints carry requests. Whoever
// states such constraints registers a generator with the engine; it turns all requests of its type into one
// text.
#pragma once

#include <vector>

#include "base/ckstring.h"
#include "base/sharedptr.h"

namespace drv {

// 0: restrictions that depend on who prints, when and from where. Their texts have a button of their own.
enum ConstraintMsgTypeEnum : std::int32_t {};

class IConstraintMsgRequest {
public:
    virtual ~IConstraintMsgRequest() = default;
    virtual bool IsEqual(IConstraintMsgRequest const& other) const = 0;
    virtual bool LessThan(IConstraintMsgRequest const& other) const = 0;
    void Dump() const {}

    ConstraintMsgTypeEnum GetConstraintMsgType() const noexcept { return type_; }
    bool operator==(IConstraintMsgRequest const& other) const { return IsEqual(other); }

protected:
    explicit IConstraintMsgRequest(ConstraintMsgTypeEnum type) noexcept : type_(type) {}

private:
    ConstraintMsgTypeEnum const type_;
};

class IConstraintMsgGenerator {
public:
    virtual ~IConstraintMsgGenerator() = default;
    virtual CKString GenerateMessage(std::vector<SharedPtr<IConstraintMsgRequest>> const& requests) const = 0;
    virtual bool IsEqual(IConstraintMsgGenerator const& other) const = 0;
    virtual bool LessThan(IConstraintMsgGenerator const& other) const = 0;
    void Dump(bool) const {}

    ConstraintMsgTypeEnum GetConstraintMsgType() const noexcept { return type_; }
    bool operator==(IConstraintMsgGenerator const& other) const { return IsEqual(other); }
    bool operator<(IConstraintMsgGenerator const& other) const { return LessThan(other); }

protected:
    explicit IConstraintMsgGenerator(ConstraintMsgTypeEnum type) noexcept : type_(type) {}

private:
    ConstraintMsgTypeEnum const type_;
};

}  // namespace drv
