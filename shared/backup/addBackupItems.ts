import { shopEvent } from "../events/event";
import { Refusal } from "../refusal";
import type { BackupData } from "./backupDocument";
import { planBackupTransfer, TRANSFER_DATA, type TransferData, type TransferOptions } from "./backupTransfer";

export interface ItemTransfer {
  incoming: BackupData;
  options: TransferOptions;
  /** What this shop had when somebody looked at what would be added. */
  seen: TransferData;
  /** ISO time. All new records bear it: the same transfer is stored once. */
  at: string;
}

/** Adds goods, customers and suppliers of another shop's backup, as they were shown beforehand. */
export const addBackupItems = shopEvent({
  asks: (_request: ItemTransfer) => TRANSFER_DATA,

  plan({ incoming, options, seen, at }, stored) {
    const { products = [], customers = [], suppliers = [] } = stored;
    if ([...products, ...customers, ...suppliers].some(({ createdAt }) => createdAt === at))
      return { answer: undefined };
    // A stored value stays the same object until it changes.
    const names = Object.keys(TRANSFER_DATA) as (keyof TransferData)[];
    if (names.some((name) => stored[name] !== seen[name])) {
      throw new Refusal("Shop data changed. Preview the backup again before adding items.");
    }
    const { changes, sets } = planBackupTransfer(stored, incoming, options, at);
    return { changes, sets, answer: undefined };
  },
});
