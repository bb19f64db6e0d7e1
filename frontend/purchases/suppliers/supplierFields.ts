import type { SupplierFields } from "../../../shared/events/supplier";
import type { Supplier } from "../../../shared/records/party";
import { normalizeSearch } from "../../../shared/searchText";
import { fieldPhone, isValidPhone, WRONG_PHONE } from "../../core/text/phones";
import type { Problems } from "../../kit";

/** What stands in the form of a supplier. */
type FormFields = Required<SupplierFields>;

/** The fields of a supplier, or of a new one. */
export function fieldsOf(supplier: Partial<Supplier> = {}): FormFields {
  const { name = "", phone, email = "", address = "", city = "", company = "", status = "Active" } = supplier;
  return { name, phone: fieldPhone(phone), email, address, city, company, status };
}

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/** What is wrong with the fields. A number that was stored otherwise before keeps nobody from saving the rest. */
export function supplierProblems({ name, phone, email }: FormFields, storedPhone = ""): Problems<FormFields> {
  return {
    name: !name.trim() && "Name is required",
    phone: phone !== storedPhone && phone !== "" && !isValidPhone(phone) && WRONG_PHONE,
    email: email.trim() !== "" && !EMAIL.test(email.trim()) && "Enter a valid email address",
  };
}

/** Who has this name, the deleted ones too. */
export function namesakes(name: string, suppliers: readonly Supplier[]): Supplier[] {
  const wanted = normalizeSearch(name);
  return wanted ? suppliers.filter((supplier) => normalizeSearch(supplier.name) === wanted) : [];
}
