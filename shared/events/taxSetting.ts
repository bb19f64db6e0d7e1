import { Refusal } from "../refusal";
import { shopEvent } from "./event";

interface TaxSetting {
  /** Whether sales are taxed. */
  isCharged: boolean;
  /** The percentage as typed. */
  rate: string;
  /** Which state of the shop server's tax was seen; null when the server has none, or there is no server. */
  revision: number | null;
}

const isTaxRate = (typed: string) => typed.trim() !== "" && Number(typed) >= 0 && Number(typed) <= 100;

/** Refuses a tax that can't be charged. While tax is off, any rate will do. */
function checkTax({ isCharged, rate }: TaxSetting): void {
  if (isCharged && !isTaxRate(rate)) throw new Refusal("Enter a tax rate between 0 and 100.");
}

/** Sets the shop's tax, the rate as typed. Switching tax off keeps the stored rate when the typed one is none. */
export const setTax = shopEvent({
  asks: (_request: TaxSetting) => ({ isCharged: "pos_tax_enabled", rate: { text: "pos_tax_rate" } }),

  plan(request, stored) {
    checkTax(request);
    const { isCharged } = request;
    const rate = isTaxRate(request.rate) ? request.rate : stored.rate;
    if (isCharged === stored.isCharged && rate === stored.rate) return { answer: undefined };
    return { sets: { pos_tax_enabled: isCharged, pos_tax_rate: rate }, answer: undefined };
  },

  inShop: {
    command(request) {
      checkTax(request);
      const { isCharged: taxEnabled, rate: taxRate, revision: expectedRevision } = request;
      return {
        to: "customer",
        request: { op: "submit", action: { kind: "taxPolicy", expectedRevision, taxEnabled, taxRate } },
      };
    },
    answer: () => undefined,
  },
});
