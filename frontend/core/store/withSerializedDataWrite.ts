import type { StorageKey, Stored, StoredLists } from "../../../shared/records/stored";
import type { StoredTexts } from "../../../shared/records/storedValues";
import { type ListChanges, patchItemsAsync } from "./rowPatches";
import { type FindableKey, findRecord, readStoredAsync } from "./storeClient";
import type { WholeValues } from "./wholeKeys";

/** A whole key, or one record of a list by its id. */
type Question = Exclude<StorageKey, keyof StoredTexts> | readonly [FindableKey, id: unknown];

type Answers<Questions> = {
  [Name in keyof Questions]:
    | (Questions[Name] extends readonly [infer Key extends FindableKey, unknown]
        ? StoredLists[Key]
        : Stored<Questions[Name] & StorageKey>)
    | undefined;
};

/** What an event writes: records of lists, and whole values of other keys. */
interface EventWrites {
  changes?: ListChanges;
  sets?: WholeValues;
}

type OnlyKnown<Known, Given> = Exclude<keyof NonNullable<Given>, keyof Known> extends never ? unknown : never;
/** Nothing fits this where an outcome names a key that does not exist: TypeScript lets that pass in what functions return. */
type KnownKeys<Outcome> = Outcome extends { changes?: infer Changes; sets?: infer Sets }
  ? OnlyKnown<ListChanges, Changes> & OnlyKnown<WholeValues, Sets>
  : unknown;

let lastWrite: Promise<unknown> = Promise.resolve();

/**
 * Stores a business event. Waits for its turn, reads what it asks for as it is then (`undefined`: nothing is stored),
 * and writes what `plan` makes of it in one patch, all or nothing; `null` changes nothing. Answers what `plan` has
 * returned, which may say more than what is written. A plan can't wait for anything, so that no event ever waits for
 * another one that it has started itself.
 */
export function withSerializedDataWrite<
  const Questions extends Record<string, Question>,
  Outcome extends EventWrites | null,
>(questions: Questions, plan: (stored: Answers<Questions>) => Outcome & KnownKeys<Outcome>): Promise<Outcome> {
  const outcome = lastWrite.then(async () => {
    const answers = Object.entries(questions).map(async ([name, question]) => [name, await read(question)]);
    const planned = plan(Object.fromEntries(await Promise.all(answers)));
    if (planned instanceof Promise) throw new TypeError("What an event writes can't wait for anything.");
    if (planned?.changes || planned?.sets) await patchItemsAsync(planned.changes ?? {}, planned.sets);
    return planned;
  });
  lastWrite = outcome.catch(() => undefined);
  return outcome;
}

async function read(question: Question): Promise<unknown> {
  if (typeof question !== "string") return findRecord(...question);
  return (await readStoredAsync(question))?.value ?? undefined;
}
