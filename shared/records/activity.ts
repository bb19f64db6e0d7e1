import type { Identified, StoredRecord } from "./common";

/** Who did what (`pos_activity_log`). Appended, never changed. Secrets are taken out before it is stored. */
export interface ActivityEntry extends Identified {
  userId: string;
  userName: string;
  userRole: string;
  /** The counter of a shared shop; none where this PC has logged it itself. */
  counter?: string;
  action: string;
  entity: string;
  entityId: string;
  context: StoredRecord;
  metadata: { oldValue: unknown; newValue: unknown };
  createdAt: string;
}
