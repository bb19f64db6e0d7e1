/*
 * Turns what a backup says of itself into sentences for people. A file without a description of
 * its shop is judged by the counters of its copied bills alone. One of a known counter is checked
 * for age, for what only the server PC keeps, and for how far its copy had come, and the sentences
 * follow in that order.
 */
import { momentText } from "../../../shared/day/dateText";
import { howMany } from "../../../shared/money/grouped";
import type { ShopFile } from "./shopFile";

/** A counter asks its server twice a minute. */
const USUAL_DELAY = 5 * 60_000;
const DAY = 24 * 3_600_000;

/** What a backup doesn't have, for whoever is about to make a shop of it. */
export function whatLacks({ shop, otherCounters }: ShopFile, exportedAt = "", now = Date.now()): string[] {
  // With no copied bills either, there is no sign of a second counter and nothing to report.
  if (!shop) {
    const counters = otherCounters();
    if (counters.length === 0) return [];
    return [
      `This shop had several counters (${counters.join(", ")}). Each PC has to be connected anew afterwards. A backup that is made now on one of them brings more: first make one there, if you can, and choose that.`,
    ];
  }
  const { counter, isServer, copiedAt } = shop;
  if (!counter) return [];
  const lacks: string[] = [];
  // Only full days count: 47 hours are 1 day. Without a readable export time this is NaN, and both
  // comparisons with that time are false, so neither age nor delay is mentioned.
  const days = Math.floor((now - Date.parse(exportedAt)) / DAY);
  if (days > 0) {
    lacks.push(
      `This backup is ${howMany(days, "day")} old, and has nothing of what was done since. Every counter that still works can make a new one: choose that.`,
    );
  }
  if (!isServer) {
    lacks.push(
      `This backup was made on “${counter}”. It has no employees, salaries, advances and attendance, and no past day closes of the server PC: that PC alone had them.`,
    );
  }
  // Has to come before the delay is worked out, which needs a time of copying.
  if (!copiedAt) {
    lacks.push(
      `“${counter}” had not copied the whole shop yet, so sales, accounts and purchases are missing. Choose the backup of another counter, if there is one.`,
    );
  } else if (Date.parse(exportedAt) - Date.parse(copiedAt) > USUAL_DELAY) {
    lacks.push(
      `“${counter}” had its last news from the shop server on ${momentText(copiedAt)}. What other PCs did after that is not in this backup; each of them brings its own bills when it is connected again.`,
    );
  }
  return lacks;
}
