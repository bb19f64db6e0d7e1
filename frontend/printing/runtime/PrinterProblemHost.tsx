/*
 * Turns the printer problems that print jobs raise as window events into dialogs, and gives the
 * user's choice back to the job through the request's `resolve`. Requests wait in a list: events
 * add at its end, the first one is on show, and an answer takes it out so that the next one
 * appears. While mounted, the host is also registered as the one that can open the printer
 * settings. When it unmounts, it cancels what is still in the list, so those jobs come to an end.
 */
import { Printer, TriangleAlert } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useNavigate } from "react-router";
import { useAuth } from "../../core/auth";
import { Button, ConfirmationCard, SelectField } from "../../kit";
import { type JobProblem, type PrinterProblem, type ProblemAnswer, problemMessage } from "./printerProblem";
import { PRINTER_PROBLEM_EVENT, type PrinterRequest, registerPrinterProblemHost } from "./printerQuestions";

/**
 * The record is typed by the kinds of `JobProblem`, so a new kind doesn't compile until it has a
 * title here. The question about the label printer is no such kind and brings its own title.
 */
const TITLES: Readonly<Record<JobProblem["kind"], string>> = {
  "no-printer": "No printer found",
  "printer-missing": "Printer not available",
  "print-failed": "Printing failed",
};

/** Each question is a dialog of its own, without the focus and the choice of the one before. */
type NumberedRequest = PrinterRequest & { number: number };

/** Asks the questions of the print jobs, one at a time, the oldest first. */
export function PrinterProblemHost() {
  const navigate = useNavigate();
  const [requests, setRequests] = useState<readonly NumberedRequest[]>([]);
  // A copy of the list for the cleanup below. That effect runs for the mount alone, so its closure
  // would still see the empty list of the first render.
  const waiting = useRef(requests);
  const heard = useRef(0);
  useEffect(() => {
    waiting.current = requests;
  }, [requests]);

  // In a tab of its own, so that nothing half typed is lost.
  const openSettings = useEffectEvent(() => {
    navigate("/settings?tab=printer", { state: { openWorkTab: true } });
  });
  useEffect(() => {
    const hear = (event: Event) => {
      const { detail } = event as CustomEvent<PrinterRequest>;
      // Counted here and not in the state updater, which React may run twice in development. The
      // numbers only rise, so two requests with the same problem still get different keys.
      heard.current += 1;
      const request = { ...detail, number: heard.current };
      setRequests((before) => [...before, request]);
    };
    // The registration is made once, but the effect event it calls sees the `navigate` of the
    // latest render.
    const unregister = registerPrinterProblemHost(() => openSettings());
    window.addEventListener(PRINTER_PROBLEM_EVENT, hear);
    return () => {
      window.removeEventListener(PRINTER_PROBLEM_EVENT, hear);
      unregister();
      // A request left without an answer would keep its print job pending for good.
      for (const { resolve } of waiting.current) resolve({ action: "cancel" });
    };
  }, []);

  const [request] = requests;
  // The effect depends on this flag and not on the request, so the key listener stays in place
  // from the first question to the last instead of being replaced between two of them.
  const isAsking = request !== undefined;
  useEffect(() => {
    if (!isAsking) return;
    // The window's capture phase comes before any listener on the document or its elements, which
    // is why the key can be held back from them here.
    window.addEventListener("keydown", keepEnter, { capture: true });
    return () => window.removeEventListener("keydown", keepEnter, { capture: true });
  }, [isAsking]);

  if (!request) return null;
  const answer = (given: ProblemAnswer) => {
    // Taken out by identity, not by position: a second press on the same dialog finds nothing to
    // remove and can't drop the question behind it.
    setRequests((before) => before.filter((other) => other !== request));
    request.resolve(given);
  };
  const { problem, number: key } = request;
  // The `key` makes React mount a new component for each request, even when two of the same kind
  // follow each other. After this line the problem's type is narrowed to `JobProblem`.
  if (problem.kind === "choose-label-printer") return <LabelPrinterQuestion key={key} {...{ problem, answer }} />;
  return <ProblemQuestion key={key} {...{ problem, answer }} />;
}

/** It presses the focused button. The screen below, which may wait for the same key, must not hear of it. */
function keepEnter(event: KeyboardEvent): void {
  // Propagation ends, but the default action is left alone, so the browser still clicks the
  // focused button. Other keys pass through untouched.
  if (event.key === "Enter") event.stopPropagation();
}

interface Question<Problem> {
  problem: Problem;
  answer(given: ProblemAnswer): void;
}

/**
 * Shows a job that could not print and what can be done about it. Leaving the card through
 * `onCancel` counts the same as the Cancel button, so the job gets an answer either way. Whoever
 * may not open the printer settings isn't offered them.
 */
function ProblemQuestion({ problem, answer }: Question<JobProblem>) {
  const { canAccessPage } = useAuth();
  const tryAgain = useRef<HTMLButtonElement>(null);
  return (
    <ConfirmationCard
      title={TITLES[problem.kind]}
      description={problemMessage(problem)}
      icon={TriangleAlert}
      wide
      focusRef={tryAgain}
      onCancel={() => answer({ action: "cancel" })}
      actions={
        <>
          <Button onClick={() => answer({ action: "cancel" })}>Cancel</Button>
          {canAccessPage("Settings: Printer") && (
            <Button onClick={() => answer({ action: "settings" })}>Printer settings</Button>
          )}
          <Button onClick={() => answer({ action: "preview" })}>Preview / Save as PDF</Button>
          <Button ref={tryAgain} variant="main" onClick={() => answer({ action: "retry" })}>
            Try again
          </Button>
        </>
      }
    >
      {problem.kind === "no-printer" && (
        <p className="text-sm text-muted">
          Tip: after connecting the printer, wait a few seconds for Windows to detect it, then press Try again. You can
          also preview the page and save it as a PDF meanwhile.
        </p>
      )}
    </ConfirmationCard>
  );
}

type LabelQuestion = Extract<PrinterProblem, { kind: "choose-label-printer" }>;

/**
 * The choice stays in this component's state and leaves it with the action "use" when "Print
 * labels" is pressed. Cancelling passes no printer on.
 */
function LabelPrinterQuestion({ problem, answer }: Question<LabelQuestion>) {
  const [printer, setPrinter] = useState("");
  const print = useRef<HTMLButtonElement>(null);
  return (
    <ConfirmationCard
      title="Which printer prints labels?"
      description="Barcode labels usually print on a label printer, not the receipt printer. Pick the one to use; you can change it later in Settings → Printer."
      icon={Printer}
      tone="info"
      focusRef={print}
      onCancel={() => answer({ action: "cancel" })}
      actions={
        <>
          <Button onClick={() => answer({ action: "cancel" })}>Cancel</Button>
          <Button ref={print} variant="main" onClick={() => answer({ action: "use", printer })}>
            Print labels
          </Button>
        </>
      }
    >
      <SelectField label="Label printer" value={printer} onChange={setPrinter}>
        <option value="">{`Same as the receipt printer (${problem.receiptPrinter})`}</option>
        {problem.printers.map(({ name, displayName }) => (
          <option key={name} value={name}>
            {displayName || name}
          </option>
        ))}
      </SelectField>
    </ConfirmationCard>
  );
}
