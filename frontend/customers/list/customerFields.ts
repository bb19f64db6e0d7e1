import type { CustomerDetails, OpeningBalance } from "../../../shared/events/customer";
import { money, wholeRupees } from "../../../shared/money/money";
import { phoneKey } from "../../../shared/phoneKey";
import type { Customer } from "../../../shared/records/party";
import { formatCnic } from "../../agri";
import { fieldPhone, isValidPhone, WRONG_PHONE } from "../../core/text/phones";
import type { Problems } from "../../kit";

/** What stands in the form of a customer. */
export interface CustomerFields {
  name: string;
  phone: string;
  /** Somebody has said so: half a paper khata is people without one. */
  hasNoPhone: boolean;
  address: string;
  city: string;
  cnic: string;
  village: string;
  crops: string;
  acres: string;
  dealer: boolean;
  creditLimit: string;
  status: string;
  openingBalance: string;
  openingSide: OpeningBalance["side"];
  openingDate: string;
}

const numberText = (value: number | undefined) => (value ? String(value) : "");

/** The fields of a customer, or of a new one. The opening balance is there for a new one alone. */
export function fieldsOf(customer: Partial<Customer> | undefined, today: string): CustomerFields {
  const { name = "", phone, address = "", city = "", status = "Active", dealer = false } = customer ?? {};
  const { cnic = "", village = "", crops = "", acres, creditLimit } = customer ?? {};
  return {
    name,
    phone: fieldPhone(phone),
    hasNoPhone: false,
    address,
    city,
    cnic,
    village,
    crops,
    acres: numberText(acres),
    dealer,
    creditLimit: numberText(creditLimit),
    status,
    openingBalance: "",
    openingSide: "due",
    openingDate: today,
  };
}

const MOST_ACRES = 100_000;

/**
 * What is wrong with the fields. `others` are all other customers, the removed ones too: their numbers stay taken. The
 * number that a saved customer came with, from an import or a quick sale, keeps nobody from saving the rest, nor does a
 * missing one.
 */
export function customerProblems(
  { name, phone, hasNoPhone, cnic, acres, creditLimit }: CustomerFields,
  others: readonly Customer[],
  storedPhone?: string,
): Problems<CustomerFields> {
  return {
    name: !name.trim() && "Name is required",
    phone: phone
      ? phone !== storedPhone && phoneProblem(phone, others, storedPhone)
      : storedPhone === undefined && !hasNoPhone && "Phone is required",
    cnic: formatCnic(cnic) === null && "Enter the 13-digit CNIC, for example 35202-1234567-1",
    acres: !(Number(acres) >= 0 && Number(acres) <= MOST_ACRES) && "Enter the land in acres (0 or more)",
    creditLimit: !(Number(creditLimit) >= 0) && "Enter 0 or more (0 = no limit)",
  };
}

function phoneProblem(phone: string, others: readonly Customer[], storedPhone = ""): string | false {
  if (!isValidPhone(phone)) return WRONG_PHONE;
  if (phoneKey(phone) === phoneKey(storedPhone)) return false;
  const owners = ownersOf(phone, others);
  const owner = owners.find(({ deletedAt }) => !deletedAt) ?? owners[0];
  if (!owner) return false;
  if (owner.deletedAt) return `This number belongs to ${owner.name}, who was deleted.`;
  return `This number already belongs to ${owner.name}. Open that customer instead.`;
}

/** Whose number it is, the deleted ones too. */
export function ownersOf(phone: string, customers: readonly Customer[]): Customer[] {
  const key = phoneKey(phone);
  return key ? customers.filter((customer) => phoneKey(customer.phone) === key) : [];
}

type OfFarmers = "cnic" | "village" | "crops" | "acres" | "dealer";

/** What is stored of the fields. Only agri shops ask for what farmers are known by; elsewhere it stays as it was. */
export function detailsOf(fields: CustomerFields, isAgri: boolean): CustomerDetails {
  const { name, phone, address, city, status, creditLimit } = fields;
  const details: Required<Omit<CustomerDetails, OfFarmers>> = {
    name,
    phone,
    address,
    city,
    status,
    creditLimit: wholeRupees(Number(creditLimit)),
  };
  if (!isAgri) return details;
  const ofFarmers: Required<Pick<CustomerDetails, OfFarmers>> = {
    cnic: formatCnic(fields.cnic) ?? "",
    village: fields.village.trim(),
    crops: fields.crops.trim(),
    acres: money(Number(fields.acres)),
    dealer: fields.dealer,
  };
  return { ...details, ...ofFarmers };
}

export const openingOf = ({ openingBalance, openingSide, openingDate }: CustomerFields): OpeningBalance => ({
  amount: Number(openingBalance),
  side: openingSide,
  date: openingDate,
});
