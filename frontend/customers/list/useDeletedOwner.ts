import { saveCustomer } from "../../../shared/events/customer";
import { toPutBack, withBalance } from "../../../shared/events/deletedAccounts";
import type { Customer } from "../../../shared/records/party";
import { useLedger } from "../../core/providers/ledger";
import { useBusinessType } from "../../core/settings";
import type { Shop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { detailsOf, fieldsOf, ownersOf } from "./customerFields";

interface DeletedOwner {
  /** Says who it is, and what stands on the account. */
  text: string;
  /** Nobody would find again what stands on the account. */
  isOpen: boolean;
  /** Answers who is in the list again; without an answer of the shop, `whenRecovered` is called later. */
  putBack(shop: Pick<Shop, "perform">, formId: string, whenRecovered?: () => void): Promise<Customer>;
}

/** Who had the number of a new customer and was deleted: a second account would hide what stands on the first. */
export function useDeletedOwner(phone: string, customers: readonly Customer[]): DeletedOwner | undefined {
  const { balanceFor } = useLedger();
  const isAgri = useBusinessType().id === "agri";
  const balanceOf = ({ id }: Customer) => balanceFor("customer", String(id));
  const customer = toPutBack(ownersOf(phone, customers), balanceOf);
  if (!customer) return undefined;
  const balance = balanceOf(customer);
  return {
    text: `${customer.name} has this number and was deleted${withBalance(balance)}.`,
    isOpen: balance !== 0,
    async putBack(shop, formId, whenRecovered) {
      const details = detailsOf(fieldsOf(customer, ""), isAgri);
      await shop.perform(saveCustomer, { customer, formId, details }, whenRecovered);
      showToast.success(`${customer.name} is in the list again, with the old account.`);
      return customer;
    },
  };
}
