import type { SupplierFields } from "../../../shared/events/supplier";
import type { Supplier } from "../../../shared/records/party";
import { digitsOnly, isValidPhone, WRONG_PHONE } from "../../core/text/phones";
import type { Problems } from "../../kit";

/** What stands in the form of a supplier. */
type FormFields = Required<SupplierFields>;

/** The fields of a supplier, or of a new one. */
export function fieldsOf(supplier: Partial<Supplier> = {}): FormFields {
  const { name = "", phone, email = "", address = "", city = "", company = "", status = "Active" } = supplier;
  return { name, phone: digitsOnly(phone), email, address, city, company, status };
}

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

export function supplierProblems({ name, phone, email }: FormFields): Problems<FormFields> {
  return {
    name: !name.trim() && "Name is required",
    phone: phone !== "" && !isValidPhone(phone) && WRONG_PHONE,
    email: email.trim() !== "" && !EMAIL.test(email.trim()) && "Enter a valid email address",
  };
}
