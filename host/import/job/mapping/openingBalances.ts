import { localDay } from "../../../../shared/day/businessDay";
import { toPaisa } from "../../../../shared/money/money";
import type { StoredRecord } from "../../../../shared/records/common";
import { ENTITY_KEYS } from "../entities";
import type { ImportedRecord } from "../importProfile";
import { normalize } from "./normalize";
import type { ShopInWork } from "./shopInWork";

/**
 * What imported customers owe, and what the shop owes imported suppliers, where the old program has it as a figure of
 * theirs: the shop sums every balance from its ledger.
 */
export class OpeningBalances {
  readonly #parties = new Map<string, StoredRecord>();
  readonly #lists: ShopInWork;

  constructor(lists: ShopInWork) {
    this.#lists = lists;
  }

  add(party: "customer" | "supplier", record: StoredRecord): void {
    const { id, externalId, shopId, balance, createdAt, updatedAt } = record;
    if (balance == null || toPaisa(balance as string) === 0) return;
    this.#parties.set(`${party}:${id}`, {
      externalId: `${externalId}:balance`,
      shopId,
      createdAt,
      updatedAt,
      party,
      partyId: id,
      amount: balance,
      opening: true,
      date: localDay(Date.parse(String(createdAt))),
      description: "Imported opening balance",
    });
  }

  /** A party whose account comes row by row needs no opening. */
  hasAccount({ party, partyId }: StoredRecord): void {
    this.#parties.delete(`${party}:${partyId}`);
  }

  finish(): void {
    const key = ENTITY_KEYS.ledger;
    for (const opening of this.#parties.values()) {
      const row = { ...opening, id: this.#lists.newId(key) } as ImportedRecord;
      this.#lists.add(key, normalize("ledger", row, this.#lists.find));
    }
  }
}
