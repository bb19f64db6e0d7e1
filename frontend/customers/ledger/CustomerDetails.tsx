/*
 * Turns a customer record into a row of labelled values, built as pairs first so that blank ones
 * can be dropped before anything is drawn.
 */
import { formatPhone } from "../../core/text/phones";
import { rupees } from "../../core/text/rupees";
import type { LedgerCustomer } from "./useLedgerCustomer";

/** Who the customer is. What isn't known is left out. */
export function CustomerDetails({ customer }: { customer: LedgerCustomer }) {
  // A missing credit limit counts as 0, which reads "No limit" below, as a negative one does.
  const { customerCode, name, phone, status, city, address, creditLimit = 0 } = customer;
  // The filter drops pairs whose value is missing or only blanks. The credit limit has a text in
  // either case, so it stays.
  const details = [
    ["Customer ID", customerCode],
    ["Name", name],
    ["Phone", formatPhone(phone)],
    ["Status", status],
    ["City", city],
    ["Address", address],
    ["Credit Limit", creditLimit > 0 ? rupees(creditLimit) : "No limit"],
  ].filter(([, value]) => value?.trim());
  return (
    <section aria-label="Customer Details" className="card px-3.5 py-2 print:hidden">
      <dl className="flex flex-wrap gap-x-7 gap-y-1">
        {details.map(([label, value]) => (
          <div key={label} className="min-w-0">
            <dt className="stat-label">{label}</dt>
            <dd title={value} className="truncate font-semibold">
              {value}
            </dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
