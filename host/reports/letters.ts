import { recipientSections } from "../../shared/reports/reportSections";
import type { HostContext } from "../context";
import { sumsOf } from "./daysRecords";
import { emailReceivers } from "./emailSettings";
import { reportBlocks } from "./reportBlocks";
import { keepReported, reportedBy } from "./reportedCloses";
import { type AskedDay, readReportedDay } from "./reportedDay";
import { reportPaper } from "./reportPage";
import { daysText, reportText } from "./reportText";

/**
 * Writes everybody's copy of a day's report, each with the sections that this person gets, and says what of it is new to them.
 * Answers the ids of the letters, which wait now.
 */
export async function writeLetters(
  context: Pick<HostContext, "database" | "clock" | "desktop">,
  asked: AskedDay,
): Promise<string[]> {
  const { database, desktop, clock } = context;
  const outbox = database.queries.reportLetters;
  const day = readReportedDay(context, asked);
  const report = asked.closeId ?? day.to;
  const about = { report, first: day.from, date: day.to, made: clock(), ...sumsOf(day) };
  // What is closed while the letters are written gets another report.
  const closes = reportedBy(context, day.to);
  /** People with the same choice get the same paper. */
  const papers = new Map<string, Promise<Buffer>>();

  const letters = emailReceivers(database).map(async (person) => {
    const sections = recipientSections(person);
    const read = { ...day, told: outbox.toldSums(report, person.email) ?? day.told };
    const choice = JSON.stringify([sections, read.told]);
    const pdf = papers.get(choice) ?? desktop.pages.toPdf(reportPaper(read, reportBlocks(read, sections)));
    papers.set(choice, pdf);
    return {
      ...about,
      address: person.email,
      subject: `${day.shop || "Day Close"}: report of ${daysText(day)}`,
      text: reportText(read, reportBlocks(read, { ...sections, bills: false })),
      pdf: await pdf,
    };
  });
  const ids = outbox.put(await Promise.all(letters));
  keepReported(context, closes);
  return ids;
}
