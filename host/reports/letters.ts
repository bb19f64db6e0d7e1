import { recipientSections } from "../../shared/reports/reportSections";
import type { HostContext } from "../context";
import type { Letter } from "../database/queries/reportLetters";
import { emailReceivers } from "./emailSettings";
import { reportBlocks } from "./reportBlocks";
import { type AskedDay, readReportedDay } from "./reportedDay";
import { reportPaper } from "./reportPage";
import { daysText, reportText } from "./reportText";

/** Writes everybody's copy of a day's report, each with the sections that this person gets. */
export async function writeLetters(context: HostContext, asked: AskedDay): Promise<Omit<Letter, "id">[]> {
  const { database, desktop, clock } = context;
  const day = readReportedDay(context, asked);
  const report = { report: asked.closeId ?? asked.date, date: day.to, made: clock() };
  /** People with the same choice get the same paper. */
  const papers = new Map<string, Promise<Buffer>>();

  const letters = emailReceivers(database).map(async (person) => {
    const sections = recipientSections(person);
    const choice = JSON.stringify(sections);
    const pdf = papers.get(choice) ?? desktop.pages.toPdf(reportPaper(day, reportBlocks(day, sections)));
    papers.set(choice, pdf);
    return {
      ...report,
      address: person.email,
      subject: `${day.shop || "Day Close"}: report of ${daysText(day)}`,
      text: reportText(day, reportBlocks(day, { ...sections, bills: false })),
      pdf: await pdf,
    };
  });
  return Promise.all(letters);
}
