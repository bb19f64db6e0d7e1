/*
 * Checks the rules between the customer form and what is stored: which problem is said for which
 * input, when a saved customer's own number is let through, and what is written in agri shops and
 * elsewhere. The problem cases lay a few changes over one valid set of fields and compare them
 * with the same other customers.
 */
import { expect, test } from "vitest";
import type { Customer } from "../../../shared/records/party";
import { type CustomerFields, customerProblems, detailsOf, fieldsOf } from "./customerFields";

/**
 * Valid as it stands, so a case reports nothing but what its own changes cause.
 */
const filled: CustomerFields = { ...fieldsOf(undefined, "2026-03-14"), name: "Ali", phone: "03001234567" };
/**
 * Bilal, deleted, stands before Hina with the same number: the message must still name Hina,
 * because a customer who is not deleted goes first.
 */
const others = [
  { id: 8, name: "Omar", phone: "0300-1111111", deletedAt: "2026-01-01" },
  { id: 9, name: "Bilal", phone: "0300-7654321", deletedAt: "2026-01-01" },
  { id: 10, name: "Hina", phone: "03007654321" },
  { id: 11, name: "Sana", phone: "+92 333 1234567" },
] as Customer[];

// 100000 acres is the last amount accepted. Sana's "+92 333 1234567" is found by "3331234567",
// since numbers are compared by their key and not as written.
test.each<[Partial<CustomerFields>, Partial<Record<keyof CustomerFields, string>>]>([
  [{}, {}],
  [
    { name: "  ", phone: "" },
    { name: "Name is required", phone: "Phone is required" },
  ],
  [{ phone: "", hasNoPhone: true }, {}],
  [{ phone: "923001234567" }, { phone: "Enter a valid 10 or 11 digit number" }],
  [{ phone: "03007654321" }, { phone: "This number already belongs to Hina. Open that customer instead." }],
  [{ phone: "03001111111" }, { phone: "This number belongs to Omar, who was deleted." }],
  [{ phone: "3331234567" }, { phone: "This number already belongs to Sana. Open that customer instead." }],
  [{ cnic: "0000000000000" }, { cnic: "Enter the 13-digit CNIC, for example 35202-1234567-1" }],
  [{ cnic: "3520212345671", acres: "100000" }, {}],
  [{ acres: "100001" }, { acres: "Enter the land in acres (0 or more)" }],
])("with %j the form says %j", (changes, expected) => {
  const problems = Object.entries(customerProblems({ ...filled, ...changes }, others)).filter(([, said]) => said);
  expect(Object.fromEntries(problems)).toEqual(expected);
});

test("a stored number that another customer has too, or none, keeps nobody from changing the credit limit", () => {
  // An empty stored number means a saved customer without one; leaving the argument out means a
  // new customer, who must give one.
  expect(customerProblems({ ...filled, phone: "" }, others, "").phone).toBe(false);
  const stored = { ...filled, phone: "03007654321" };
  expect(customerProblems(stored, others, stored.phone).phone).toBe(false);
  expect(customerProblems({ ...stored, phone: "03001111111" }, others, stored.phone).phone).toContain("Omar");
});

test("only agri shops write what farmers are known by", () => {
  const fields = { ...filled, creditLimit: "12.5", cnic: "3520212345671", village: " Chak 45 ", acres: "12.345" };
  // The limit is rounded to whole rupees, 12.5 to 13, while acres keep two decimals, 12.345 to
  // 12.35.
  const details = { name: "Ali", phone: "03001234567", address: "", city: "", status: "Active", creditLimit: 13 };
  expect(detailsOf(fields, false)).toEqual(details);
  expect(detailsOf(fields, true)).toEqual({
    ...details,
    cnic: "35202-1234567-1",
    village: "Chak 45",
    crops: "",
    acres: 12.35,
    dealer: false,
  });
});

test("a customer from an import, without some of the texts, can be edited", () => {
  const imported = { id: 4, name: "Sana", phone: "+92 300 1234567", creditLimit: 0 } as Customer;
  // A credit limit of 0 means no limit and shows as an empty field.
  expect(fieldsOf(imported, "")).toMatchObject({ phone: "+92 300 1234567", address: "", city: "", creditLimit: "" });
});
