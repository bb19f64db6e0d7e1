import type { RowChange, StagedBatch } from "../../../shared/bridge/storeChannel";
import { pieceStarts } from "../../../shared/pieceStarts";
import { Refusal } from "../../../shared/refusal";
import { readChanges, type WrittenRecord } from "./changes";
import { collections, type Entity, fields, rowId, tables } from "./collections";
import type { ActivityLog, Actor, RepositoryCore } from "./core";
import type { MediaStore } from "./plainTypes";
import type { Reads } from "./reads";
import type { RowPatch } from "./rowPatch";

/** So many records are written while a cashier waits. */
const PIECE = 250;

interface Piece {
  place: number;
  key: string;
  at_front: number;
  /** The records as texts. */
  records: string;
  /** What the shop had of each when it was laid aside; null for new ones. */
  found: string;
  actor: string;
  documents: string;
}

/**
 * A spreadsheet of 50,000 products, or a first audit of 20,000, takes far longer to write than a cashier can wait for the
 * database. So the records are laid aside piece by piece, taken over as a whole in one short transaction, and then written
 * in many short ones. The file keeps what is left: whatever comes in between, all of it arrives, or nothing.
 */
export function createStagedChanges(
  core: RepositoryCore,
  reads: Reads,
  { check, write, documentsOf }: RowPatch,
  log: ActivityLog,
  media: MediaStore,
) {
  const { statement, transaction } = core;
  /** The disk is waited for when the change is taken over. A power cut takes back the last pieces whole. */
  function unhurried<Result>(work: () => Result): Result {
    core.connection.pragma("synchronous = NORMAL");
    try {
      return transaction(work);
    } finally {
      core.connection.pragma("synchronous = FULL");
    }
  }
  /** What its table or the folder of the pictures refuses could never be written, and would hold up all that comes after. */
  function checkWritable(key: string, entity: Entity, written: readonly WrittenRecord[]): void {
    const info = statement('SELECT name FROM pragma_table_info(?) WHERE "notnull"').all(tables[entity]);
    const needed = (info as { name: string }[]).map(({ name }) => name);
    for (const { id, record, mayHoldPictures } of written) {
      if (mayHoldPictures) media.externalize(record);
      const columns = fields(entity, record, key);
      const missing = needed.find((name) => columns[name] === null);
      if (missing) throw new Refusal(`${key}: ${id} needs a ${missing}`);
    }
  }
  const textOf = (key: string, entity: Entity, id: string) => reads.storedRow(entity, rowId(key, id))?.text ?? null;

  return {
    /**
     * Lays records aside, and answers whether the shop has any of them. Its rules look at them now, since nobody is left to
     * refuse them to later.
     */
    keep(batch: string, sent: Record<string, RowChange>): boolean {
      return unhurried(() => {
        let isKnown = false;
        const changes = readChanges(sent);
        check({ changes, sets: {} });
        for (const [key, { written, removed, front }] of changes) {
          const entity = collections.get(key);
          if (!entity || removed.length > 0) throw new Refusal(`${key} cannot be changed little by little`);
          checkWritable(key, entity, written);
          const insert = statement(
            "INSERT INTO staged_changes (batch, key, at_front, size, records, found) VALUES (?, ?, ?, ?, ?, ?)",
          );
          for (const start of pieceStarts(written.length, PIECE, front)) {
            const piece = written.slice(start, start + PIECE);
            const records = sent[key]?.upsert?.slice(start, start + PIECE);
            const found = piece.map(({ id }) => textOf(key, entity, id));
            isKnown ||= found.some((text) => text !== null);
            insert.run(batch, key, Number(front), piece.length, JSON.stringify(records), JSON.stringify(found));
          }
        }
        return isKnown;
      });
    },

    /**
     * From now on the shop has all of it. To be called in the transaction of whatever else belongs to the change: documents
     * among these `others` speak for it in the activity log.
     */
    accept({ batch, size }: StagedBatch, others: Record<string, RowChange> = {}): void {
      const kept = statement("SELECT sum(size) AS size FROM staged_changes WHERE batch = ?").get(batch);
      if ((kept as StagedBatch).size !== size)
        throw new Refusal("The shop was closed meanwhile. Nothing was saved. Try again.");
      const documents = documentsOf({ changes: readChanges(others), sets: {} });
      statement("INSERT INTO accepted_batches (batch, actor, documents) VALUES (?, ?, ?)").run(
        batch,
        JSON.stringify(log.actor()),
        JSON.stringify([...documents]),
      );
    },

    /** The lists that a batch changes. */
    keysOf(batch: string): string[] {
      const keys = statement("SELECT DISTINCT key FROM staged_changes WHERE batch = ?").all(batch);
      return (keys as Piece[]).map(({ key }) => key);
    },

    /** The lists of which records that were taken over are still to be written. */
    unwrittenKeys(): string[] {
      if (!statement("SELECT 1 FROM accepted_batches").get()) return [];
      const keys = statement(
        "SELECT DISTINCT key FROM staged_changes WHERE batch IN (SELECT batch FROM accepted_batches)",
      );
      return (keys.all() as Piece[]).map(({ key }) => key);
    },

    /** Writes the next piece of what was taken over. False when nothing is left. */
    writeNext(): boolean {
      return unhurried(() => {
        const piece = statement(
          "SELECT * FROM staged_changes JOIN accepted_batches USING (batch) ORDER BY place LIMIT 1",
        ).get() as Piece | undefined;
        if (!piece) {
          statement("DELETE FROM accepted_batches").run();
          return false;
        }
        const { place, key, at_front } = piece;
        const entity = collections.get(key) as Entity;
        const found = JSON.parse(piece.found) as (string | null)[];
        const [[, change] = []] = readChanges({ [key]: { upsert: JSON.parse(piece.records) } });
        // The screens know the records already: what has been sold or edited since is newer than what waits here.
        const written = change?.written.filter(({ id }, index) => textOf(key, entity, id) === found[index]) ?? [];
        const patch = { changes: new Map([[key, { written, removed: [], front: at_front === 1 }]]), sets: {} };
        // Somebody else may be at the till by now.
        log.inNameOf(JSON.parse(piece.actor) as Actor, () => write(patch, JSON.parse(piece.documents)));
        statement("DELETE FROM staged_changes WHERE place = ?").run(place);
        return true;
      });
    },

    /** Throws away what nobody has taken over. */
    forget(): void {
      statement("DELETE FROM staged_changes WHERE batch NOT IN (SELECT batch FROM accepted_batches)").run();
    },
  };
}

export type StagedChanges = ReturnType<typeof createStagedChanges>;
