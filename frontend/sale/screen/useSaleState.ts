/*
 * Brings the sale's draft, the shop's settings and the user's permissions together, and keeps the
 * draft in step with them. Layout effects write to the draft: they renew it, replace a customer
 * that has changed, reprice the lines and take off trade discounts that the shop doesn't offer.
 * What is dropped is noted before it is overwritten. An effect that depends on what it writes
 * checks first whether anything differs, or it would go on for ever.
 */
import { useLayoutEffect, useMemo } from "react";
import type { CartLine } from "../../../shared/records/sale";
import { repriceCart } from "../../../shared/sale/prices";
import { useAuth } from "../../core/auth";
import { getTaxEnabled, getTaxRatePercent, useCustomerSalesSettings, useTradeOffers } from "../../core/settings";
import { READ_MS, showToast } from "../../core/showToast";
import { useStored } from "../../core/store/useStored";
import { useExchange } from "../../returns";
import { goodsHere, renewSale } from "../draft/renewSale";
import { isAtCreditRate, saleCustomer } from "../draft/saleCustomer";
import { useSaleDraft, useSaleNow } from "../draft/saleDraft";
import { salePermissions } from "../draft/salePermissions";
import { noteDropped } from "../held/droppedTerms";
import { isSaleSaving } from "./saveAlone";

/**
 * 0 and undefined both count as no offer, so a line that was cleared below isn't found again.
 */
const hasTradeOffer = ({ tradeDiscount, tradeDiscountPercent }: CartLine) =>
  Boolean(tradeDiscount || tradeDiscountPercent);

/** The sale in progress with all that follows from it: what it comes to, whose it is, and what may be done with it. */
export function useSaleState() {
  const { posPermissions } = useAuth();
  const tradeOffers = useTradeOffers();
  const customerSales = useCustomerSalesSettings();
  const taxEnabled = useStored(getTaxEnabled);
  const taxRate = useStored(getTaxRatePercent);

  const sale = useSaleNow();
  const [cart] = useSaleDraft("cart");
  const [early] = useSaleDraft("early");
  const [billEditing] = useSaleDraft("billEditing");
  const [account] = useSaleDraft("account");
  const [wholesale] = useSaleDraft("wholesale");
  const [cartTaxEnabled] = useSaleDraft("cartTaxEnabled");
  const exchanging = useExchange();

  const goodsOf = useStored(goodsHere);
  // biome-ignore lint/correctness/useExhaustiveDependencies: when the shop was copied anew, and when the screen opens
  useLayoutEffect(() => {
    // The draft isn't renewed while its sale is being saved.
    const news = isSaleSaving() ? undefined : renewSale(sale);
    if (news) showToast.warning(news, READ_MS);
  }, [sale, goodsOf]);

  const isEditing = billEditing !== null;
  const hasGoods = cart.length > 0 || early.length > 0;
  const customer = useMemo(() => saleCustomer(account, customerSales), [account, customerSales]);
  const hasTax = taxEnabled && cartTaxEnabled;
  const permissions = useMemo(
    () => salePermissions(posPermissions, { isEditing, taxEnabled }),
    [posPermissions, isEditing, taxEnabled],
  );

  useLayoutEffect(() => {
    // Compared by identity: saleCustomer has to give back the same object where nothing has
    // changed, or each write would start this effect again.
    if (customer === account) return;
    noteDropped(sale, { terms: { account }, ...(!customer && { isCustomerGone: true }) });
    sale.set("account", customer);
  }, [sale, customer, account]);

  const atCreditRate = isAtCreditRate(customer);
  useLayoutEffect(() => {
    // A saved bill keeps its prices while it is edited. The cart is no dependency here, so lines
    // are repriced when the kind of rate changes, not whenever one is added.
    if (isEditing || sale.get("cart").length === 0) return;
    sale.set("cart", (lines) => repriceCart(lines, wholesale, atCreditRate));
  }, [sale, isEditing, wholesale, atCreditRate]);

  const hasForbiddenOffer = !tradeOffers && !isEditing && cart.some(hasTradeOffer);
  useLayoutEffect(() => {
    if (!hasForbiddenOffer) return;
    // These are the ids of the lines that lose their discount, not the setting of the same name.
    // They have to be collected before the cart is written, when the discounts are still there to
    // be found.
    const tradeOffers = sale.get("cart").flatMap((line) => (hasTradeOffer(line) ? line.cartId : []));
    noteDropped(sale, { tradeOffers });
    sale.set("cart", (lines) => {
      const plain = lines.map((line) => ({ ...line, tradeDiscount: 0, tradeDiscountPercent: undefined }));
      // The lines are priced again without their discounts, at the rates that hold for this
      // customer.
      return repriceCart(plain, wholesale, atCreditRate);
    });
  }, [sale, hasForbiddenOffer, wholesale, atCreditRate]);

  return {
    sale,
    cart,
    hasGoods,
    billEditing,
    isEditing,
    customer,
    customerSales,
    /** The credit that pays for this sale; a saved bill that is edited has none. */
    exchange: isEditing ? null : exchanging.used,
    exchanging,
    permissions,
    taxEnabled,
    taxRate,
    hasTax,
    tradeOffers,
  };
}
