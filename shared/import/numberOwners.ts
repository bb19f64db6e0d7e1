import { phoneKey } from "../phoneKey";
import type { StoredRecord } from "../records/common";
import { Refusal } from "../refusal";
import type { RowValues } from "./recordRowIssue";

/** Who has which phone number, in the shop and in the rows of a list that were read before. */
export class NumberOwners {
  readonly #names = new Map<string, string>();

  constructor(stored: readonly StoredRecord[]) {
    const present = stored.filter(({ deletedAt }) => !deletedAt);
    for (const { phone, name, deletedAt } of [...present, ...stored]) {
      this.#add(phone, `${name}${deletedAt ? ", who was deleted" : ""}`);
    }
  }

  /** Gives a number to somebody new. Fails when it is another's: nobody can tell whether they are one. */
  take({ phone, name = "" }: RowValues): void {
    const owner = this.#names.get(phoneKey(phone));
    if (owner) throw new Refusal(`${phone} is the number of ${owner}. If this is somebody else, leave the number out`);
    this.#add(phone, name);
  }

  #add(phone: unknown, owner: string): void {
    const key = phoneKey(phone);
    if (key && !this.#names.has(key)) this.#names.set(key, owner);
  }
}
