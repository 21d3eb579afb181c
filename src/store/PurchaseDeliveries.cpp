// TEMPORARY
#include "store/PurchaseDeliveries.h"
bool PurchaseDeliveries::IsServerAtHand() { return false; }
bool PurchaseDeliveries::IsOwed(const std::string&) const { return false; }
void PurchaseDeliveries::Deliver(const StorePurchase&, bool) {}
void PurchaseDeliveries::RestoreUnconfirmedPurchases() {}
