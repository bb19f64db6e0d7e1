import type { FeedPart } from "../../shared/shopServer/feed";
import type { CounterState } from "../../shared/shopServer/operations";
import { isSameOrigin, type ShopOrigin } from "../../shared/shopServer/restoredShop";
import type { ShopDatabase } from "./engine/types";
import type { CopyOrigin } from "./queries/counterWork";

/*
 * Where the records on this PC stand to its shop. This file alone reads and writes the notes `origin` and `mirrored`, by which
 * that is known: a PC empties its lists only where they allow it, which they do once everything is saved and handed over.
 */

interface Place {
  database: ShopDatabase;
}
type Notes = Pick<Place["database"]["queries"]["counterWork"], "note">;
/** By what the server knows this PC now. */
interface Known {
  registrationId: string | undefined;
}

/** Whether this PC works as a counter of a shared shop. */
export const isCounter = ({ database }: Place): boolean => database.queries.counterWork.note("paired") === true;

export type Standing =
  /** Nothing was ever copied here: they are this PC's alone. */
  | "own"
  /** As the server has them. Only here may a list be emptied and copied anew. */
  | "same"
  /** Of this shop, but the server has another state of it: what it lacks is handed over first. */
  | "behind"
  /** The server's shop gets nothing of them. */
  | "other shop";

/** In the place of a copy's own mark, when that isn't known. */
const OLDER_STATE = "an older state";

/** In the note `mirrored`: the next copy begins with empty lists, or there is none to come any more. */
const NOTHING_COPIED = {};
/** There: the records lie here just as the shop has them, and nothing has to be copied before it changes them. */
const AS_IN_SHOP = { shop: 0, history: 0 };
/** In the note `origin`: of no counter that this PC has ever been, so that nothing of them is handed over as this shop's. */
const NO_REGISTRATION = "";

export const originOf = ({ shop, restored }: ShopOrigin): ShopOrigin => ({ shop, restored });

/** Whether this PC was ever a counter with the records that it has: those of its shop name their counters then. */
export const wasCounter = ({ note }: Notes): boolean => note("paired") === true || note("forgotten") === true;

/** Of which shop, and which state of it, the records here are; nothing where none were ever copied. */
export function originHere({ note }: Notes): CopyOrigin | undefined {
  const [origin, mirrored, state] = [note("origin"), note("mirrored"), note("state")];
  if (origin || !mirrored || !state) return origin;
  // What a PC has brought into a shop server of its own is nothing to the shop of another one.
  const isOfShop = wasCounter({ note }) || state.isServer;
  if (!isOfShop) return undefined;
  // Versions before have noted less. Without a number, the shop has come back from a copy, or the server PC has brought its
  // own records in: here can be more than the shop has.
  return mirrored.shop === undefined ? { shop: state.shop, restored: OLDER_STATE } : originOf(state);
}

/** Compares what lies here with what the server has said last. */
export function standing(notes: Notes, known: Known): Standing {
  const [origin, state] = [originHere(notes), notes.note("state")];
  if (!origin) return "own";
  if (!state || isSameOrigin(origin, originOf(state))) return "same";
  // A server that has known this PC all the time has its shop, also when a copy has changed the id.
  const isWrong = origin.shop !== undefined && origin.shop === notes.note("wrongShop");
  const isOwnServer = notes.note("paired") === true && wasCopiedAs(origin, known) && !isWrong;
  const isSameShop = isOwnServer || (origin.shop !== undefined && origin.shop === state.shop);
  return isSameShop ? "behind" : "other shop";
}

/** Whether somebody has to save what is here before the shop takes its place. */
export const isOutlived = ({ database }: Place, known: Known): boolean =>
  ["behind", "other shop"].includes(standing(database.queries.counterWork, known));

/** Whether the records here were copied as the counter that this PC still is. */
const wasCopiedAs = ({ registration }: CopyOrigin, { registrationId }: Known): boolean =>
  registration === undefined || registration === registrationId;

/** Whether all that is here was made on this PC before it was a counter. */
export const isAllOwn = ({ database }: Place): boolean => database.queries.counterWork.note("mirrored") === undefined;

/** Whether this PC has just become a counter with records of its own, of which the shop gets none. */
export const keepsOwnApart = (place: Place): boolean =>
  isAllOwn(place) && place.database.queries.counterWork.note("origin")?.registration === NO_REGISTRATION;

/** Whether the records here were those of a shared shop at any time. */
export const wasOfShop = ({ note }: Notes): boolean => note("mirrored") !== undefined || note("origin") !== undefined;

/** Whether it is known where they are from. Else, as after older versions, comparing them with the shop's has to tell. */
export const isOriginNoted = ({ note }: Notes): boolean => note("origin") !== undefined;

/** The id of the shop that they were copied from; older versions have not noted it. */
export const copiedShop = ({ note }: Notes): string | undefined => note("origin")?.shop;

/** Up to where a part of the shop was copied; nothing where that has to begin anew. */
export const copiedUpTo = ({ note }: Notes, part: FeedPart): number | undefined => note("mirrored")?.[part];

/** This PC becomes a counter, with what it has. From now on its sales are queued. */
export function enterShop({ database }: Place, as: Exclude<Standing, "own">): void {
  const { note, keepNote, dropNote } = database.queries.counterWork;
  const state = note("state") as CounterState;
  const origins: Record<typeof as, CopyOrigin> = {
    same: originOf(state),
    behind: { shop: state.shop, restored: OLDER_STATE },
    // Under no registration that this PC has had: else all of it would be handed over.
    "other shop": { registration: NO_REGISTRATION, restored: OLDER_STATE },
  };
  database.transaction(() => {
    if (!note("origin")) {
      keepNote("origin", origins[as]);
      if (as !== "same") dropNote("mirrored");
    }
    database.set("pos_setup_complete", "true");
    keepNote("paired", true);
    dropNote("forgotten");
  });
}

/**
 * Looks whether the server's shop was brought back from a copy since it was copied here. Answers whether everything is to be
 * copied anew.
 */
export function compareWith({ database }: Place, state: CounterState, known: Known): boolean {
  const notes = database.queries.counterWork;
  const [mirrored, here] = [notes.note("mirrored"), originHere(notes)];
  if (mirrored?.shop === undefined || !here) return false;
  const isOlder = (["shop", "history"] as const).some((part) => (mirrored[part] ?? 0) > state.revisions[part]);
  const isOwn = wasCopiedAs(here, known);
  // The shop may have got its id only now.
  const shop = here.shop ?? (isOwn ? state.shop : undefined);
  const older = { restored: OLDER_STATE, mark: here.mark ?? here.restored ?? "" };
  const origin = { ...here, shop, ...(isOlder && older) };
  const isSame = isSameOrigin(origin, originOf(state));
  notes.keepNote("origin", isSame ? originOf(state) : origin);
  // What is another counter's depends on the counter that this PC is.
  return !isSame || !isOwn;
}

/** This PC goes on at another server, which may not have all of what was copied under its registration until now. */
export function goElsewhere({ database }: Place, { registrationId = "" }: Known): void {
  const { note, keepNote } = database.queries.counterWork;
  const state = note("state");
  const origin = originHere({ note }) ?? (state && originOf(state));
  // One that the records had before stays: they are of no other counter since.
  if (origin) keepNote("origin", { registration: registrationId, ...origin });
}

/**
 * Everything here is saved, and handed over as far as it can be: the shop may take its place, as it was `then`. It can have come
 * back from another copy meanwhile.
 */
export function beTakenOver({ database }: Place, then: CounterState): void {
  const { keepNote } = database.queries.counterWork;
  keepNote("origin", originOf(then));
  keepNote("mirrored", NOTHING_COPIED);
}

/** The next copy begins with empty lists, where that is allowed. */
export function copyAnew({ database }: Place): void {
  database.queries.counterWork.keepNote("mirrored", NOTHING_COPIED);
}

export function noteCopied({ database }: Place, part: FeedPart, revision: number): void {
  const { note, keepNote } = database.queries.counterWork;
  keepNote("mirrored", { ...note("mirrored"), [part]: revision });
  const state = note("state");
  if (state && !note("origin")) keepNote("origin", originOf(state));
}

/** The records of this PC are the shop's own now, just as they lie here, and nothing changes before it is its counter. */
export function becomeShop({ database }: Place): void {
  database.queries.counterWork.keepNote("mirrored", AS_IN_SHOP);
}

/** Nothing here is known to be of a shared shop any more. */
export function forgetShop({ dropNote }: Pick<Place["database"]["queries"]["counterWork"], "dropNote">): void {
  for (const name of ["mirrored", "origin"] as const) dropNote(name);
}
