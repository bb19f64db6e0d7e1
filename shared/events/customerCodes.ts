import { Refusal } from "../refusal";

interface Coded {
  customerCode?: string;
}

/** The id of a new customer. Give it all customers, the removed ones too. */
export function nextCustomerId(customers: readonly { id: string | number }[]): number {
  const ids = customers.map(({ id }) => Number(id)).filter(Number.isSafeInteger);
  const highest = ids.reduce((a, b) => Math.max(a, b), 0);
  if (highest === Number.MAX_SAFE_INTEGER) throw new Refusal("Customer ID limit reached.");
  return highest + 1;
}

/** The code in capitals, or the empty text when it is none: "C" and at least three digits. */
function validCode({ customerCode }: Coded): string {
  const code = String(customerCode ?? "").toUpperCase();
  return /^C\d{3,}$/.test(code) ? code : "";
}

type WithCode<Customer> = Customer & { customerCode: string };

/**
 * The customers with a code each. The first to have a valid code keeps it, the others get the free ones, lowest first.
 * Who keeps a code unchanged stays the same record.
 */
export function assignCustomerCodes<Customer extends Coded>(customers: readonly Customer[]): WithCode<Customer>[] {
  const taken = new Set(customers.map(validCode));
  const kept = new Set<string>();
  let number = 0;
  const nextFree = () => {
    for (;;) {
      number += 1;
      const code = `C${String(number).padStart(3, "0")}`;
      if (!taken.has(code)) return code;
    }
  };
  return customers.map((customer) => {
    const own = validCode(customer);
    const customerCode = own && !kept.has(own) ? own : nextFree();
    kept.add(customerCode);
    return customerCode === customer.customerCode ? (customer as WithCode<Customer>) : { ...customer, customerCode };
  });
}

/** The code of each customer by the id as text. */
export function customerCodeIndex(customers: readonly (Coded & { id: string | number })[]): Map<string, string> {
  return new Map(assignCustomerCodes(customers).map(({ id, customerCode }) => [String(id), customerCode]));
}

/** The code that the next new customer gets. */
export function nextCustomerCode(customers: readonly Coded[]): string {
  const [added] = assignCustomerCodes([...customers, {}]).slice(-1);
  return added?.customerCode ?? "";
}
