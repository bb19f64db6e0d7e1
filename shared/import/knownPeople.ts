import { customerCodeIndex } from "../events/customerCodes";
import { phoneKey } from "../phoneKey";
import type { StoredRecord } from "../records/common";
import { Refusal } from "../refusal";
import { normalizeSearch } from "../searchText";
import type { RowValues } from "./recordRowIssue";

type Person = StoredRecord & { code?: string };

/**
 * A phone number as people of a list are known by it. Of landlines a spreadsheet program takes the first zeros, too: it leaves
 * 4235761234 of 04235761234, and 924235761234 of 00924235761234.
 */
export const listedPhone = (phone: unknown): string => phoneKey(phone).replace(/^0*(?:92(?=\d{9,10}$))?/, "");

/** Who is in the shop, so that a list brings nobody a second time, and nobody's debts. */
export class KnownPeople {
  /** Whose each number is, also of the rows of the list that were read before. */
  readonly #numbers = new Map<string, string>();
  readonly #byName = new Map<string, Person[]>();
  readonly #byCode = new Map<string, Person>();

  constructor(stored: readonly StoredRecord[], module: string) {
    const codes =
      module === "Customers" ? customerCodeIndex(stored as readonly (StoredRecord & { id: string })[]) : undefined;
    const present = stored.filter(({ deletedAt }) => !deletedAt);
    for (const { phone, name, deletedAt } of [...present, ...stored]) {
      this.#addNumber(phone, `${name}${deletedAt ? ", who was deleted" : ""}`);
    }
    for (const record of stored) {
      const code = codes?.get(String(record.id));
      const person = { ...record, code };
      if (code) this.#byCode.set(code, person);
      const name = normalizeSearch(record.name);
      const namesakes = this.#byName.get(name);
      if (namesakes) namesakes.push(person);
      else this.#byName.set(name, [person]);
    }
  }

  /** Whether a row has the name and the Customer ID of one of the shop's. */
  has({ name, customerCode = "" }: RowValues): boolean {
    const owner = this.#byCode.get(customerCode.toUpperCase());
    return owner !== undefined && normalizeSearch(owner.name) === normalizeSearch(name);
  }

  /** Takes a row for somebody new. Fails when he can be one of the shop's: nobody can tell whether they are one. */
  take({ phone, name = "", customerCode = "" }: RowValues): void {
    const number = listedPhone(phone);
    const owner = this.#numbers.get(number);
    if (owner) throw new Refusal(`${phone} is the number of ${owner}. If this is somebody else, leave the number out`);

    const coded = this.#byCode.get(customerCode.toUpperCase());
    const alike = [...(this.#byName.get(normalizeSearch(name)) ?? []), ...(coded ? [coded] : [])];
    const other = alike.find((person) => !person.deletedAt && !(number && listedPhone(person.phone)));
    if (other) {
      const [known, rest] = other.code ? [` (${other.code})`, " and no Customer ID"] : ["", ""];
      throw new Refusal(
        `The shop has ${other.name}${known} already. If this is somebody else, write a longer name${rest}`,
      );
    }
    this.#addNumber(phone, name);
  }

  #addNumber(phone: unknown, owner: string): void {
    const key = listedPhone(phone);
    if (key && !this.#numbers.has(key)) this.#numbers.set(key, owner);
  }
}
