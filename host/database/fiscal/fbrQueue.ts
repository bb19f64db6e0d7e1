import { createHash } from "node:crypto";
import type { Database } from "better-sqlite3";
import type { FbrQueueEntry } from "../../../shared/bridge/fbrChannel";
import type { Identified } from "../../../shared/records/common";
import type { SaleOrder } from "../../../shared/records/sale";
import type { FbrConfig } from "../../../shared/sale/fbrSettings";
import { OF_SERVER } from "../../../shared/shopServer/serverId";

interface DocumentRow {
  document_id: string;
  kind: FbrQueueEntry["kind"];
  queued_at: string;
  profile: string;
  state: string;
  attempts: number;
  last_error: string;
  invoice_number: string | null;
  verified: number;
}

/** A sale or return at the moment it was saved, with the FBR settings that were in force. */
export interface FiscalDocument {
  kind: FbrQueueEntry["kind"];
  profile: FbrConfig;
  document: Identified & { externalId?: string; importSignature?: unknown };
  /** The sale that a return gives back. */
  original?: SaleOrder | null;
}

const PENDING = "Fiscal document mapping and sandbox verification are pending. No invoice has been sent to FBR.";
const NEEDS_REVIEW = "Original fiscal invoice needs review before submission.";

function toQueueEntry(row: DocumentRow): FbrQueueEntry {
  const { environment, protocol, sellerNTN, posRegistrationNumber } = JSON.parse(row.profile) as FbrConfig;
  return {
    id: row.document_id,
    kind: row.kind,
    status: row.state,
    attempts: row.attempts,
    lastError: row.last_error,
    queuedAt: row.queued_at,
    environment,
    protocol,
    sellerNTN,
    posRegistrationNumber,
    ...(row.invoice_number ? { fbrInvoiceNumber: row.invoice_number } : {}),
    verified: row.verified === 1,
  };
}

/** Entries that earlier versions or a restored backup left in the store; none of them counts as verified. */
function olderEntries(stored: unknown): FbrQueueEntry[] {
  if (!Array.isArray(stored)) return [];
  return stored
    .filter((entry) => typeof entry === "object" && entry !== null)
    .map((entry) => ({
      ...entry,
      id: String(entry.id ?? entry.orderId ?? ""),
      kind: entry.kind ?? "sale",
      verified: false,
    }));
}

/** The fiscal documents of the shop. They are kept as evidence: nothing here sends or deletes one. */
export function createFbrQueue(connection: Database, clock: () => number) {
  const all = connection.prepare<[], DocumentRow>("SELECT * FROM fbr_documents ORDER BY queued_at, job_key");
  const any = connection.prepare("SELECT 1 FROM fbr_documents LIMIT 1");
  const profileOf = connection.prepare<[string], { profile: string }>(
    "SELECT profile FROM fbr_documents WHERE job_key = ?",
  );
  const insert = connection.prepare(`
    INSERT OR IGNORE INTO fbr_documents
      (job_key, document_id, kind, queued_at, profile, snapshot, snapshot_hash, last_error)
    VALUES (?, ?, ?, ?, ?, ?, ?, ?)
  `);

  return {
    isEmpty: () => any.get() === undefined,

    /** The FBR settings under which a sale was captured. */
    profileOfSale(id: unknown): FbrConfig | null {
      const row = profileOf.get(`sale:${id}`);
      return row ? (JSON.parse(row.profile) as FbrConfig) : null;
    },

    entries(stored: unknown): FbrQueueEntry[] {
      const documents = all.all().map(toQueueEntry);
      const captured = new Set(documents.map(({ kind, id }) => `${kind}:${id}`));
      return [...olderEntries(stored).filter(({ kind, id }) => !captured.has(`${kind}:${id}`)), ...documents];
    },

    /** Keeps a document as it is now. One that is already kept stays as it was. */
    capture({ kind, profile, document, original }: FiscalDocument): void {
      if (!profile.enabled) return;
      // Documents of the shop server are captured there, and what an import brings along was reported long ago.
      if (String(document.externalId ?? "").startsWith(OF_SERVER) || document.importSignature) return;
      const id = String(document.id);
      const snapshot = JSON.stringify({ document, original: original ?? null });
      const note = kind === "credit_note" && !original ? NEEDS_REVIEW : PENDING;
      insert.run(
        `${kind}:${id}`,
        id,
        kind,
        new Date(clock()).toISOString(),
        JSON.stringify(profile),
        snapshot,
        createHash("sha256").update(snapshot).digest("hex"),
        note,
      );
    },
  };
}
