/*
 * Runs `printThroughPrinter` against a made-up PC, with no window and no real printer. `pc` builds
 * the operations that a job needs, lets a test replace some of them, and feeds the job prepared
 * answers. Prints, previews and questions go into `done` in the order they happen, while messages
 * to the user go into `said`. The tests compare these lists with the job's outcome, so a step too
 * many fails as surely as a missing one.
 */
import { expect, test } from "vitest";
import { type JobKind, type PrinterProblem, type ProblemAnswer, problemMessage } from "./printerProblem";
import { type PrintOperations, type PrintOptions, printThroughPrinter } from "./printThroughPrinter";

const XP = { name: "XP-80C" };
const TRY_AGAIN: ProblemAnswer = { action: "retry" };

/** A PC for one job: notes in order what the job did, and answers its questions with the next of `answers`. */
function pc(given: { printers?: { name: string }[]; receipt?: string; answers?: ProblemAnswer[]; more?: object } = {}) {
  const { printers = [XP], receipt = "Default Printer", answers = [], more } = given;
  const done: string[] = [];
  const said: string[] = [];
  // Undefined means that no label printer was chosen yet. `saveLabelPrinter` sets it, and later
  // jobs of the same PC see the choice.
  let label: string | undefined;
  // `more` is spread last, so an operation given there replaces the one here, together with its
  // note in `done`.
  const operations: PrintOperations = {
    listPrinters: async () => printers,
    printSilently: async (_html, printer) => {
      done.push(`print on ${printer}`);
      return { ok: true };
    },
    showPreview: async (html) => {
      done.push(`show ${html}`);
      return true;
    },
    ask: async (problem: PrinterProblem) => {
      done.push(problem.kind);
      // When the answers run out the job is cancelled, so a question that a test didn't expect
      // can't leave it hanging.
      return answers.shift() ?? { action: "cancel" };
    },
    notify: (problem) => void said.push(problemMessage(problem)),
    // Without a saved choice, labels fall back to the receipt printer. Once XP-80C is saved,
    // labels go there and receipts stay where they were.
    printerFor: (kind) => (kind === "label" && label) || receipt,
    labelPrinterUndecided: () => label === undefined,
    saveLabelPrinter: async (printer) => {
      label = printer;
    },
    openPrinterSettings: () => void done.push("settings"),
    ...more,
  };
  // The preview gets a text of its own, so "show preview" in `done` proves that `previewHtml` was
  // shown and not the page meant for silent printing.
  const print = (kind: JobKind = "receipt", options?: PrintOptions) =>
    printThroughPrinter("page", kind, operations, { previewHtml: "preview", ...options });
  return { print, done, said };
}

test("what is answered to a problem decides what becomes of the job", async () => {
  const outcomes = [
    ["preview", "previewed", "show preview"],
    ["settings", "cancelled", "settings"],
    ["cancel", "cancelled"],
  ] as const;
  // `then` holds what must follow the question in `done`. It is empty for "cancel", after which
  // the job does nothing more.
  for (const [action, outcome, ...then] of outcomes) {
    // Also one that differs only in its letters, and the default printer where none is installed.
    const renamed = pc({ receipt: "xp-80c", answers: [{ action }] });
    expect([await renamed.print(), renamed.done]).toEqual([outcome, ["printer-missing", ...then]]);
    const bare = pc({ printers: [], answers: [{ action }] });
    expect([await bare.print(), bare.done]).toEqual([outcome, ["no-printer", ...then]]);
  }
});

test("a printer that was connected meanwhile is found by trying again", async () => {
  // The first look finds no printer and asks; the retry reads the list again, finds XP-80C and
  // prints. This fails if the job keeps its first list.
  const lists = [[], [XP]];
  const listPrinters = async () => lists.shift() ?? [];
  const { print, done } = pc({ receipt: XP.name, answers: [TRY_AGAIN], more: { listPrinters } });
  expect([await print(), done]).toEqual(["printed", ["no-printer", "print on XP-80C"]]);

  // Thirty retries are on offer but the job ends after 20 questions, so endless retrying is
  // bounded by the job itself and not by the answers running out.
  const persistent = pc({ printers: [], answers: Array(30).fill(TRY_AGAIN) });
  expect([await persistent.print(), persistent.done.length]).toEqual(["cancelled", 20]);
});

test("a job that nobody has asked for says its problem and asks nothing", async () => {
  const missing = pc({ receipt: "Gone" });
  expect(await missing.print("receipt", { auto: true })).toBe("failed");
  expect(missing.said).toEqual([
    'The printer "Gone" is not available (switched off, unplugged or removed), so the receipt was not printed.',
  ]);
  // The label printer is still undecided here, yet an automatic job prints on the receipt printer
  // instead of asking. "Default Printer" isn't in the list of printers and still counts as
  // available, because one is installed.
  const label = pc();
  expect([await label.print("label", { auto: true }), label.done]).toEqual(["printed", ["print on Default Printer"]]);

  const off = pc({ more: { printSilently: async () => ({ ok: false, reason: "the printer is paused" }) } });
  await off.print("receipt", { auto: true });
  // A rejected print is treated like one that answers `ok: false`. As the error has no text, the
  // message leaves out the brackets with the reason.
  const broken = pc({ more: { printSilently: () => Promise.reject(new Error("")) } });
  await broken.print("receipt", { auto: true });
  expect([...off.said, ...broken.said]).toEqual([
    'The receipt could not be printed on "Default Printer" (the printer is paused).',
    'The receipt could not be printed on "Default Printer".',
  ]);
  // Neither a question nor a preview was noted for any of the three. The replaced `printSilently`
  // notes nothing itself.
  expect([...missing.done, ...off.done, ...broken.done]).toEqual([]);
});

test("the first labels ask for their printer, once there is one to choose", async () => {
  const { print, done } = pc({ answers: [{ action: "use", printer: XP.name }] });
  // The awaits run one after the other, so the second job starts with the first one's choice
  // already saved and asks nothing.
  expect([await print("label"), await print("label")]).toEqual(["printed", "printed"]);
  expect(done).toEqual(["choose-label-printer", "print on XP-80C", "print on XP-80C"]);

  // With nothing to choose from, the missing printer comes up in place of the choice.
  const bare = pc({ printers: [] });
  await bare.print("label");
  expect(bare.done).toEqual(["no-printer"]);
});

test("a preview that did not open is no success", async () => {
  // A job for the system dialog must not depend on the list of printers, so reading it fails here.
  const unread = { listPrinters: () => Promise.reject(new Error("must not be asked")) };
  const { print, done } = pc({ more: unread });
  expect([await print("label", { systemDialog: true }), done]).toEqual(["previewed", ["show preview"]]);
  const blocked = pc({ more: { ...unread, showPreview: async () => false } });
  expect(await blocked.print("label", { systemDialog: true })).toBe("failed");
});
