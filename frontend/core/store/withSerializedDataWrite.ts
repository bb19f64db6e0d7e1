import type { Answers, Questions } from "../../../shared/events/event";
import type { ListChanges, WholeValues } from "../../../shared/events/writes";
import { inTurn, readAnswers } from "./performEvent";
import { patchItemsAsync } from "./rowPatches";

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

/**
 * Stores a business event. Waits for its turn, reads what it asks for as it is then (`undefined`: nothing is stored),
 * and writes what `plan` makes of it in one patch, all or nothing; `null` changes nothing. Answers what `plan` has
 * returned, which may say more than what is written. A plan can't wait for anything, so that no event ever waits for
 * another one that it has started itself.
 */
export function withSerializedDataWrite<const Asked extends Questions, Outcome extends EventWrites | null>(
  questions: Asked,
  plan: (stored: Answers<Asked>) => Outcome & KnownKeys<Outcome>,
): Promise<Outcome> {
  return inTurn(async () => {
    const planned = plan(await readAnswers(questions));
    if (planned instanceof Promise) throw new TypeError("What an event writes can't wait for anything.");
    if (planned?.changes || planned?.sets) await patchItemsAsync(planned.changes ?? {}, planned.sets);
    return planned;
  });
}
