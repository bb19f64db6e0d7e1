/*
 * Turns single source rows into shop records. For each row the importer keeps attached files,
 * applies the mapping's filters, and looks in the registry for an earlier import of the row; a
 * known row is at most repaired. A new one has its fields read, transformed and resolved, gets an
 * id, and is stored as a record of its own or as a part of another. All state lies in the shared
 * work object, so later rows and tables find what earlier ones made. A refusal costs only its row,
 * whereas an unexpected error ends the import.
 */
import type { ImportEntity } from "../../../../shared/import/importProtocol";
import { decimalMoney, type MoneyValue } from "../../../../shared/money/money";
import { Refusal } from "../../../../shared/refusal";
import { isAttachments } from "../../sources/access/attachments";
import { LONGEST_TEXT, type SourceRow, type SourceTable } from "../../sources/importSource";
import { completedBy, ENTITY_KEYS } from "../entities";
import type { Fields, ImportedRecord, ReadColumn, RowContext, TableMapping } from "../importProfile";
import { isPassedOver, rowFilter } from "../rowFilter";
import { isPresent, keptColumns } from "../sourceColumns";
import { sourceIdOf } from "./externalIds";
import type { Reference } from "./importRegistry";
import type { ImportWork } from "./importWork";
import { normalize, numeric } from "./normalize";
import { fieldReader } from "./rowFields";
import { resolveReferences } from "./rowReferences";
import type { LineCheck } from "./salesInWork";
import { UnreadableCell, unreadableCell } from "./unreadableCell";

/** The entities whose records keep all columns of their rows, whatever the source is. */
const KEEPS_COLUMNS: readonly ImportEntity[] = ["product", "variant"];

/**
 * Imports the rows of a table by one of its mappings. The answer tells whether the row had to be looked at: not when it
 * isn't the mapping's, and not when an earlier import has brought it.
 */
export function rowImporter(work: ImportWork, mapping: TableMapping, table: SourceTable) {
  const { source, lists, registry, tally, options, preparation, usernames } = work;
  const { targetEntity: entity, required = [] } = mapping;
  const key = ENTITY_KEYS[entity];
  const takes = rowFilter(mapping);
  const readFields = fieldReader(mapping, table, source.format === "dbf" || KEEPS_COLUMNS.includes(entity));
  const hasFiles = source.format.startsWith("access");
  // The profile comes first: under "foxpro" the check is "mark" even where a subtotal column is
  // mapped. Elsewhere a mapped subtotal gives "withhold".
  const lineCheck: LineCheck = work.profile.id === "foxpro" ? "mark" : mapping.columns.subtotal ? "withhold" : "none";

  const resolve: RowContext["resolve"] = (other, id, wanted) => {
    const reference = registry.record(work.externalId(other, id, wanted));
    return reference && lists.find(reference.key, reference.id);
  };

  function rowExternalId(read: ReadColumn): string {
    const id = sourceIdOf(mapping, read);
    if (id === undefined) throw new Refusal("Missing source identity column");
    return work.externalId(table.name, id, entity);
  }

  /** Whether an earlier row or import has brought it, and the record that holds it still exists. */
  function earlier(externalId: string, read: ReadColumn): Reference | undefined {
    // Prices, stock and sale lines become part of another record. The registry's record() answers
    // only for the row that made a record, so for parts the noted reference has to be examined
    // instead.
    const parent = completedBy(entity);
    if (!parent) return registry.record(externalId);
    const noted = registry.noted(externalId);
    // A part that this import has already brought counts as known, so a second row with the same
    // id isn't applied again.
    if (!noted || registry.isNew(externalId)) return noted;
    const named = read(mapping.columns[parent.field] ?? "");
    const table = mapping.references?.[parent.field];
    if (!table) return noted;
    // The part still counts only if its parent row leads to the same record as noted and that
    // record wasn't made anew by this import. A variant that was deleted and has just come back
    // thus gets its price and stock again.
    const parentId = work.externalId(table, named, parent.entity);
    // A record that came back by this import has lost what completed it.
    return registry.record(parentId)?.id === noted.id && !registry.isNew(parentId) ? noted : undefined;
  }

  function emptyLongTexts(row: SourceRow, { issue }: RowContext): void {
    for (const { name } of table.columns) {
      const value = row[name];
      if (typeof value !== "string" || value.length <= LONGEST_TEXT) continue;
      // The row itself is changed, so both the field reader and the kept columns, which are read
      // later, find the cell empty. A text of exactly the longest length stays.
      row[name] = null;
      issue(`The text in ${name} has more than ${LONGEST_TEXT / 1e6} million characters and was left out`);
    }
  }

  function build(row: SourceRow, context: RowContext, externalId: string): void {
    emptyLongTexts(row, context);
    const mapped = readFields(row);
    const fields = mapping.transform?.(mapped, context) ?? mapped;
    // Checked after the transform, which may fill a required field that the row itself leaves
    // empty.
    const empty = required.find((field) => !isPresent(fields[field]));
    if (empty) throw new Refusal(`Required field ${empty} is empty`);
    const resolved = resolveReferences(work, mapping, fields, context.issue);
    const { sourceShopId, username } = resolved;
    // A row that names no shop passes. Both sides are compared as text, so a numeric 3 in the
    // source matches the option "3".
    if (sourceShopId != null && String(sourceShopId) !== options.shopId) {
      throw new Refusal(`Source shop ${sourceShopId} differs from selected shop ${options.shopId}`);
    }
    if (entity === "user") takeUsername(String(username));
    const now = new Date(options.clock()).toISOString();
    // These fields are assigned last and replace any of the same name that came from the row, such
    // as an id or a creation date of the source.
    const record = Object.assign(preparation.enrich?.(entity, resolved, resolve) ?? resolved, {
      id: completedBy(entity) ? lists.newId(key) : idFor(externalId),
      externalId,
      shopId: options.shopId,
      createdAt: now,
      updatedAt: now,
    });
    try {
      store(record, externalId);
    } catch (error) {
      // Where a refusal can be traced to an unreadable cell, that more exact error is thrown;
      // otherwise the first error goes on unchanged.
      throw (error instanceof Refusal && unreadableCell(mapping, record, context.read)) || error;
    }
  }

  function takeUsername(username: string): void {
    // Written the same way as the names collected before the import, so " Ali " and "ali" are one
    // user.
    const name = username.trim().toLowerCase();
    if (usernames.has(name)) throw new Refusal("A user with this username already exists; your account was kept");
    usernames.add(name);
  }

  /** A record that is gone comes back under its old id, unless another one has it now. */
  function idFor(externalId: string): string | number {
    // Asks for what is noted, not for the existing record, because a record that is gone is found
    // only that way.
    const noted = registry.noted(externalId);
    return noted?.key === key && !lists.isTaken(key, noted.id) ? noted.id : lists.newId(key);
  }

  function store(record: ImportedRecord, externalId: string): void {
    if (entity === "price" || entity === "stock") {
      // For prices and stock, key is the list of variants, so the row changes a variant and adds
      // no record of its own.
      const variant = lists.find(key, record.variantId);
      if (!variant) throw new Refusal("Variant missing");
      const change = entity === "stock" ? { stock: numeric(record.stock) } : newPrice(variant, record);
      if (change) lists.change(key, variant, change);
      // Noted even if an older price changed nothing; the next import then skips the row.
      registry.addPart(externalId, { key, id: variant.id });
      return;
    }
    if (entity === "saleLine") {
      const sale = { key, id: String(record.saleId) };
      // The sale may have come with this import or lie in the shop already; a line with neither is
      // refused.
      if (!work.sales.has(sale.id) && !lists.isStored(key, sale.id)) throw new Refusal("Sale missing");
      work.sales.addLine(sale.id, normalize(entity, record, lists.find));
      registry.addPart(externalId, sale);
      return;
    }
    const normal = normalize(entity, record, lists.find);
    // Sales are held apart from the other lists because their lines come as separate rows, and are
    // completed by the finish step after all tables.
    if (entity === "sale") work.sales.add(normal, table.name, lineCheck);
    else lists.add(key, normal);
    // Registered only once the record has been added: a row that was refused leaves no reference
    // and is tried again by the next import.
    registry.addRecord(externalId, { key, id: normal.id as string | number });
    if (entity === "customer" || entity === "supplier") work.openings.add(entity, record);
    if (entity === "ledger") work.openings.hasAccount(normal);
  }

  function repair({ id }: Reference, context: RowContext): void {
    const record = mapping.repairExisting && lists.find(key, id);
    const change = record && mapping.repairExisting?.(record, context);
    if (!change) return;
    lists.change(key, record, change);
    tally.repaired += 1;
  }

  return (row: SourceRow, read: ReadColumn, number: number): boolean => {
    // Stands before the filters, so the files of rows that are passed over, filtered out or
    // already known are kept too.
    if (hasFiles) {
      for (const [column, value] of Object.entries(row)) {
        if (isAttachments(value)) work.keepAttachments(table.name, number, column, value);
      }
    }
    // Passed over silently, whereas a row outside the filter is normally noted as an issue.
    if (isPassedOver(mapping, read)) return false;
    if (!takes(read)) {
      if (!mapping.filteredRowsHandled) {
        tally.issue(table.name, `Outside ${entity} mapping filter; preserved in raw archive`);
      }
      return false;
    }
    const context: RowContext = {
      read,
      columns: () => keptColumns(row, Object.keys(row)),
      resolve,
      issue: (reason) => tally.issue(table.name, reason, number),
    };
    try {
      const externalId = rowExternalId(read);
      const known = earlier(externalId, read);
      if (known) {
        repair(known, context);
        tally.countSkipped(entity);
        return false;
      }
      build(row, context, externalId);
      tally.countImported(entity);
    } catch (error) {
      // Counted before the error is judged, since rowProblem throws again whatever isn't the row's
      // own fault.
      tally.countSkipped(entity);
      const fault = error instanceof UnreadableCell ? error.fault : undefined;
      tally.issue(table.name, rowProblem(error), number, fault);
    }
    return true;
  };
}

/** Of several prices of an item, the one that was set last is taken, in whatever order they come. */
function newPrice(variant: ImportedRecord, { price, startDate }: ImportedRecord): Fields | undefined {
  // Dates are compared as text: "2024-01-01" is older than "2024-03-01" and changes nothing. An
  // equal date replaces the price, so the later row wins. A missing date becomes "", which sorts
  // before all others and can't displace a dated price.
  const since = String(startDate ?? "");
  const isOlder = isPresent(variant.importedPriceDate) && since < String(variant.importedPriceDate);
  return isOlder ? undefined : { price: decimalMoney(price as MoneyValue), importedPriceDate: since };
}

/** What is said of a row that can't be imported. A fault that has nothing to do with the row ends the import. */
function rowProblem(error: unknown): string {
  if (error instanceof Refusal) return error.message;
  const { code = "" } = error as { code?: string };
  if (code.startsWith("SQLITE_CONSTRAINT")) return "Something that every record needs is empty, such as its name";
  throw error;
}
