/*
 * Shows one audit and guards the ways in which its counts are kept. The counting hook holds the
 * edits and the chosen filter, and its save goes through a check here that stops at a count that
 * can't be read as a number. Completing starts in review, which refuses or narrows the list while
 * something stands in the way; otherwise it moves the step on to the question about uncounted
 * items or straight to the review dialog. Only applying there hands the counts to audits.complete.
 * Saving, printing and completing all go out through the audits object or a print window.
 */
import { CircleCheck, Printer, Save } from "lucide-react";
import { useRef, useState } from "react";
import { flushSync } from "react-dom";
import { COUNTS_OUTDATED } from "../../../../shared/events/stockAudit";
import type { StockAuditSession } from "../../../../shared/records/stock";
import { useGodownSettings } from "../../../core/settings";
import { showFailure } from "../../../core/showFailure";
import { showToast } from "../../../core/showToast";
import {
  Badge,
  Button,
  goToUnread,
  Page,
  PaginationBar,
  PausedFields,
  UnsavedChangesDialog,
  whyUnread,
} from "../../../kit";
import { openHtmlWindow } from "../../../printing";
import { placeName, scopeInfo } from "../auditScopes";
import { auditLine, STATUSES } from "../auditTexts";
import { AuditReviewModal } from "../completion/AuditReviewModal";
import { auditReportHtml } from "../completion/auditReportHtml";
import { IncompleteAuditDialog } from "../completion/IncompleteAuditDialog";
import type { StockAudits } from "../useStockAudits";
import { AuditCountTable, ITEMS_TO_COUNT } from "./AuditCountTable";
import { CountFilters } from "./CountFilters";
import { CountSummary } from "./CountSummary";
import { ScanQuantityDialog } from "./ScanQuantityDialog";
import { ScopeBanner } from "./ScopeBanner";
import { useAuditCounting } from "./useAuditCounting";
import { useCountScans } from "./useCountScans";

type Step = "counting" | "incomplete" | "review";

/** One audit: what is counted so far, and the way to its end. A closed one is only looked at. */
export function AuditSessionView({ audit, audits }: { audit: StockAuditSession; audits: StockAudits }) {
  // Shared by the scan hook and the filter bar: the bar attaches the input, so both work with the
  // same box.
  const scanBox = useRef<HTMLInputElement>(null);
  /** Leads to a count that is no number, for then nothing is saved. */
  const hasWrongCount = () => {
    // Reads counting, which is declared further down. That holds because this runs only on a later
    // save or press, when the constant has been set; calling it during render above that line
    // would throw.
    const wrong = counting.firstUnread();
    if (!wrong) return false;
    const goToBox = () => goToUnread(document.querySelector(`[aria-label="${ITEMS_TO_COUNT}"]`));
    showToast.error(`${wrong.item.name}: ${wrong.text} is no number. ${whyUnread(wrong.text)}`);
    // The box is missing from the table when its item is on another page or filtered out. Then the
    // list is narrowed to that item by its SKU, or by its name if it has none. flushSync puts the
    // new rows into the page before the next frame looks for the box again.
    if (!goToBox()) {
      flushSync(() => choose({ filter: "all", search: wrong.item.sku || wrong.item.name }));
      requestAnimationFrame(goToBox);
    }
    // True tells the callers to stop: the save below then gives false, and review returns.
    return true;
  };
  // An unreadable count makes this false before audits.save is called, so nothing is sent, not
  // even the counts that are fine.
  const counting = useAuditCounting(audit, async (...counted) => !hasWrongCount() && audits.save(...counted));
  const { isOpen, progress, rows, counts, choose } = counting;
  const scans = useCountScans(audit, counting, scanBox, audits.blocked);
  const godown = useGodownSettings();
  const [step, setStep] = useState<Step>("counting");
  const reviewButton = useRef<HTMLButtonElement>(null);
  const [isLeaving, setLeaving] = useState(false);
  // Holds only while the audit is open. Once it is closed, a blind audit shows recorded stock and
  // differences like any other.
  const isBlind = isOpen && audit.auditType === "blind";
  const { label, tone } = STATUSES[audit.status];

  // The checks run in this order, and each one ends the attempt: unreadable counts, godown turned
  // off, counts outdated by later stock changes, nothing counted. The step changes only after all
  // of them.
  const review = () => {
    if (hasWrongCount()) return;
    // An audit without a scope, or of the shop alone, passes even with the godown turned off.
    if (!godown.enabled && audit.scope && audit.scope !== "shop") {
      const { title } = scopeInfo(audit.scope, godown.name);
      const text = `Godown stock is turned off, so this "${title}" audit cannot be completed.`;
      return showToast.error(`${text} Turn it on in Settings → POS Settings.`);
    }
    // Stock has moved since these items were counted. The search is cleared too, as it could hide
    // some of the very rows the message is about.
    if (progress.changed > 0) {
      choose({ filter: "changed", search: "" });
      return showToast.error(COUNTS_OUTDATED);
    }
    // An item with only one of its two counts is partly counted and not counted, so with 0 counted
    // and 3 partly the message asks for both counts.
    if (progress.counted === 0) {
      const what = progress.partly > 0 ? "Enter both counts for at least one item." : "Count at least one item first.";
      return showToast.error(what);
    }
    // With 2 of 10 items uncounted the question comes first; with none uncounted the review opens
    // at once.
    setStep(progress.uncounted > 0 ? "incomplete" : "review");
  };
  const print = () => {
    if (!audits.may("print")) return;
    // Takes all rows, whatever the filter or page shows, and passes isBlind on, so a report
    // printed during a blind count is told that it is one.
    const html = auditReportHtml(audit, rows, { godown: godown.name, isBlind });
    openHtmlWindow(html, "Stock Audit Report").catch((failure) =>
      showFailure(failure, "The report could not be printed."),
    );
  };
  const apply = () => {
    // Closes the review before the request goes out. The result isn't awaited here.
    setStep("counting");
    void audits.complete(audit, counts);
  };

  return (
    <>
      <Page
        title={audit.name}
        back={{ label: "Back to audits", onClick: () => (counting.isUnsaved ? setLeaving(true) : audits.leave()) }}
        badge={<Badge tone={tone}>{label}</Badge>}
        subtitle={auditLine(audit)}
        actions={
          <>
            <Button icon={Printer} disabled={audits.blocked} onClick={print}>
              {isOpen ? "Print" : "Print Report"}
            </Button>
            {isOpen && (
              <>
                <Button
                  icon={Save}
                  data-shortcut-action="form.save"
                  disabled={audits.blocked || !counting.isUnsaved}
                  onClick={counting.save}
                >
                  Save
                </Button>
                <Button ref={reviewButton} variant="main" icon={CircleCheck} disabled={audits.blocked} onClick={review}>
                  Review & Complete
                </Button>
              </>
            )}
          </>
        }
      >
        {audits.panel}
        <PausedFields disabled={audits.blocked} className="list-room min-w-0">
          <ScopeBanner scope={audit.scope} godown={godown.name} progress={progress} />
          <CountSummary {...{ progress, choose, isBlind }} chosen={counting.filter} />
          <CountFilters {...{ audit, counting, scans, scanBox }} godown={godown.name} />
          <AuditCountTable {...{ audit, counting, isBlind }} godown={godown.name} />
          <PaginationBar pages={counting} itemLabel="products" />
          {isOpen && <p className="text-sm text-page-muted">Enter: next item · Shift + Enter: previous item</p>}
        </PausedFields>
      </Page>
      <UnsavedChangesDialog
        open={isLeaving}
        description="What you have counted is not saved yet."
        onSave={async () => {
          // A failed save closes the dialog but stays in the audit, so the counts typed so far are
          // still on screen. Leaving happens only after a save that succeeded.
          const isSaved = await counting.save();
          setLeaving(false);
          if (isSaved) audits.leave();
        }}
        onDiscard={audits.leave}
        onCancel={() => setLeaving(false)}
      />
      <ScanQuantityDialog scans={scans} place={audit.scope === "both" ? placeName(scans.place, godown.name) : ""} />
      {step === "incomplete" && (
        <IncompleteAuditDialog
          progress={progress}
          unfound={counting.unfound}
          isOfBoth={audit.scope === "both"}
          onShow={() => {
            // The dialog goes first, then the list is switched to the unfound items. Focus waits
            // for the next frame, when the first input in the table belongs to the new list.
            setStep("counting");
            counting.showUnfound();
            const list = `[aria-label="${ITEMS_TO_COUNT}"]`;
            requestAnimationFrame(() => document.querySelector<HTMLInputElement>(`${list} input`)?.focus());
          }}
          onCancel={() => setStep("counting")}
          onContinue={() => setStep("review")}
        />
      )}
      {step === "review" && (
        <AuditReviewModal
          {...{ audit, rows, isBlind }}
          godown={godown.name}
          onApply={apply}
          onClose={() => {
            // Sets the step back without applying anything; the counts stay as they are.
            setStep("counting");
            // The question in between has gone, and the keyboard with it.
            requestAnimationFrame(() => reviewButton.current?.focus());
          }}
        />
      )}
    </>
  );
}
