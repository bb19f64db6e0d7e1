import { LABELS, ORDER } from "../../../shared/import/entityWords";
import type {
  ImportChoice,
  ImportPreview,
  ImportTablePreview,
  SentMapping,
} from "../../../shared/import/importProtocol";

/** What people can make of each table when nobody knows the program it comes from. */
export const MANUAL_PROFILE = "Manual column mapping";

/** Something of a source that can be ticked. */
export interface SourceChoice extends ImportChoice {
  rows: number;
  needs: string[];
  table: ImportTablePreview;
}

/** Everything that can be imported from a source, in the order of its tables. */
export const choicesIn = ({ tables }: ImportPreview, mappings: readonly SentMapping[]): SourceChoice[] =>
  tables.flatMap((table) => choicesOf(table, mappings));

export function choicesOf(table: ImportTablePreview, mappings: readonly SentMapping[]): SourceChoice[] {
  const { name, entity, blockedReason, rowCount } = table;
  const made = mappings
    .filter(({ sourceTable }) => sourceTable === name)
    .map((mapping): ImportChoice => ({ id: mapping.id ?? name, entity: mapping.targetEntity, blockedReason }));
  const whole: ImportChoice[] = entity ? [{ id: name, entity, blockedReason }] : [];
  const [choices = []] = [table.mappings ?? [], made, whole].filter(({ length }) => length > 0);
  return choices.map((choice) => ({ ...choice, rows: choice.rows ?? rowCount, needs: choice.needs ?? [], table }));
}

/** Whether a choice brings anything. */
export const isUsable = ({ blockedReason, rows }: SourceChoice): boolean => !blockedReason && rows > 0;

/** What is ticked at first: everything that can be, in tables that hold anything. */
export const usualSelection = (preview: ImportPreview): string[] =>
  choicesIn(preview, [])
    .filter(({ blockedReason, table }) => !blockedReason && table.rowCount > 0)
    .map(({ id }) => id);

const nameOf = ({ label, entity }: SourceChoice): string => label ?? LABELS[entity];

/** What people call the choices with these ids, each name once. */
export function namesOf(ids: readonly string[], choices: readonly SourceChoice[]): string {
  const byId = new Map(choices.map((choice) => [choice.id, nameOf(choice)]));
  return [...new Set(ids.map((id) => byId.get(id) ?? id))].join(", ");
}

/** Choices that are ticked together. */
export interface ChoiceGroup {
  key: string;
  title: string;
  choices: SourceChoice[];
}

/** The same kind of record from several old tables is one thing to people. */
export function groupsOf(choices: readonly SourceChoice[], profile: string): ChoiceGroup[] {
  const groups = new Map<string, ChoiceGroup>();
  for (const choice of choices) {
    const isHistory = choice.entity === "activity";
    const key = profile === MANUAL_PROFILE ? choice.id : isHistory ? choice.entity : (choice.label ?? choice.entity);
    const group = groups.get(key);
    if (group) group.choices.push(choice);
    else groups.set(key, { key, title: isHistory ? LABELS.activity : nameOf(choice), choices: [choice] });
  }
  const place = ({ choices: [first] }: ChoiceGroup) => (first ? ORDER.indexOf(first.entity) : 0);
  return [...groups.values()].sort((a, b) => place(a) - place(b));
}

/** What stands in the first rows of a group under columns that hold names, for people to see whether they read well. */
export function sampleNames({ choices }: ChoiceGroup): string[] {
  const samples = choices.flatMap(({ table }) => table.samples ?? []).slice(0, 3);
  return samples
    .map((row) =>
      Object.entries(row)
        .filter(([column]) => /name|^desc$/i.test(column))
        .flatMap(([, value]) => (typeof value === "string" && value.trim() ? [value] : []))
        .join(" / "),
    )
    .filter(Boolean);
}

/**
 * Ticks choices with all that they need, or unticks them with all that need them. `also` names those that changed
 * besides the given ones.
 */
export function changeImportSelection(
  choices: readonly SourceChoice[],
  selected: readonly string[],
  ids: readonly string[],
  checked: boolean,
): { selected: string[]; also: string[] } {
  const needs = new Map(choices.map((choice) => [choice.id, choice.needs]));
  const linked = (id: string) =>
    checked ? (needs.get(id) ?? []) : choices.filter((choice) => choice.needs.includes(id)).map((choice) => choice.id);

  const result = new Set(selected);
  const change = (id: string) => (checked ? result.add(id) : result.delete(id));
  for (const id of ids) change(id);
  const also: string[] = [];
  const queue = [...ids];
  for (const id of queue) {
    for (const other of linked(id)) {
      if (result.has(other) === checked) continue;
      change(other);
      also.push(other);
      queue.push(other);
    }
  }
  return { selected: [...result], also };
}
