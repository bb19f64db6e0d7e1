import type { ShopCommand } from "../bridge/shopCommands";
import type { Identified } from "../records/common";
import { Refusal } from "../refusal";
import type { OfficeAction, OfficeEntity } from "../shopServer/commandSchema";

/** A record that only the shop server's administrator changes. */
interface OfficeRecord extends Identified {
  serverOfficeRevision?: number;
  serverOfficeArchived?: boolean;
}

/** What this PC and the shop server add to a record. */
const BOOKKEEPING: ReadonlySet<string> = new Set([
  "id",
  "createdAt",
  "updatedAt",
  "serverOfficeRevision",
  "serverOfficeArchived",
  "counterId",
  "recordedBy",
  "externalId",
  "documentId",
]);

/** The command for a staff or cash record: of `data` the server is sent what somebody has entered. */
export function officeChange(
  entity: OfficeEntity,
  known: OfficeRecord | undefined,
  data: object,
  voided = false,
): ShopCommand {
  if (known?.serverOfficeArchived) {
    throw new Refusal("Archived employees are retained for history and cannot be changed.");
  }
  const action = {
    kind: "office",
    entity,
    id: known?.id ?? null,
    expectedRevision: known?.serverOfficeRevision ?? null,
    voided,
    data: Object.fromEntries(Object.entries(data).filter(([field]) => !BOOKKEEPING.has(field))),
  } as OfficeAction;
  return { to: "customer", request: { op: "submit", action } };
}
