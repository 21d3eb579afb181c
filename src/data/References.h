#pragma once
// Records of one table name records of others.
#include <string>
#include <vector>

class ISchema;

struct BrokenReference
{
    const ISchema* from;
    const ISchema* to;
    int row;                               // of `from`
    std::string text;                      // "SpecialOfferMeta[0].shopItemId: there is no StoreItemMetaVask 4711"
};

std::vector<BrokenReference> FindBrokenReferences();   // in the tables as they are loaded
