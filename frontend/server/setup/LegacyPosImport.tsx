/*
 * Brings old shop data in by two steps, a preview and then an import. The preview can come from a
 * former counter's backup, a chosen file or data prepared on the Data Import page; each goes
 * through `look`, which keeps the result in `preview`. Only then does `PreviewBox` show what was
 * found, with the import form inside it if the destination allows. The import request carries
 * passwords and a confirmation but not the previewed data. All actions share one `panel`, which
 * holds the running action and the message shown below.
 */
import { type ReactNode, useState } from "react";
import { useNavigate } from "react-router";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import type { Cancelled } from "../../../shared/bridge/operations";
import type { LegacyPreview } from "../../../shared/bridge/serverOperations";
import { MIN_PASSWORD_LENGTH } from "../../../shared/people/accounts";
import { formatDateTime } from "../../core/text/format";
import { Button, PasswordField } from "../../kit";
import { SECTIONS } from "../guide/guideSteps";
import { askFormerCounter } from "../lost/useFormerCounter";
import { PanelButton } from "../panel/PanelButton";
import { PanelForm } from "../panel/PanelForm";
import { PanelNote } from "../panel/PanelNote";
import { announceServerChange } from "../panel/serverChange";
import { shopChannel } from "../panel/shopChannel";
import { useMakingRoom } from "../panel/useMakingRoom";
import { usePanel } from "../panel/usePanel";
import { countsText, entityLabel, importedText } from "./legacyText";

/** Brings the data of a shop that ran on one PC into the new, empty shop database. */
export function LegacyPosImport({ available }: { available: boolean }) {
  // What `askFormerCounter` finds becomes `panel.state`. The button for the backup of a former
  // counter is shown only when there is such a state, and takes the counter's name from it.
  const panel = usePanel({
    read: askFormerCounter,
    unavailable: "",
    unfinished: "The old POS backup action failed. Refresh the preview and retry.",
  });
  // Sent with the preview of a file or former counter and once more with the import, so it has to
  // stay until the import has succeeded.
  const [password, typePassword] = useState("");
  const [recoveryPassword, typeRecoveryPassword] = useState("");
  // Undefined until a preview succeeds, and again after an import; the import form exists only in
  // between.
  const [preview, setPreview] = useState<Partial<LegacyPreview>>();
  const openScreen = useNavigate();
  // `question` is the dialog that `makingRoom` asks through. It has to be rendered, as at the end
  // of the section, or nobody could answer.
  const { makingRoom, question } = useMakingRoom();
  // What is put aside needs no copy.
  const isCopied = preview?.inTheWay === undefined;
  // The plain button to Data Import is not given the panel, so it needs this to be disabled during
  // an action; the panel's own buttons get `panel` itself.
  const isBusy = panel.doing !== undefined;

  // Shared by the three preview buttons. `name` is the action the panel marks as running, so it
  // must equal the `action` of the button pressed. If `act` gives nothing back, the earlier
  // preview stays on the page.
  const look = async (name: string, ask: () => Promise<CounterAnswer<Cancelled & Partial<LegacyPreview>>>) => {
    const found = await panel.act(name, ask, "Review the detected data below before importing.");
    if (found) setPreview(found);
  };
  const importAll = async () => {
    // Called first without `confirmed`. If the host refuses because something stands in the way,
    // `makingRoom` asks, and only a yes calls this again with `true`. Cancelling therefore ends
    // with nothing put aside.
    const bringIn = (confirmed?: true) =>
      shopChannel().server({ op: "legacyImport", password, recoveryPassword, confirmed });
    // Leaving here keeps the preview and both passwords, so a refused or cancelled import can be
    // tried again without typing anew.
    if (!(await panel.act("legacyImport", () => makingRoom(bringIn), importedText))) return;
    // Tells the other server panels that the database has changed. Only after success are the
    // preview and passwords dropped, so the same import can't be sent again without a new preview.
    announceServerChange();
    setPreview(undefined);
    typePassword("");
    typeRecoveryPassword("");
  };
  // The import button stays disabled while a required recovery password is shorter than
  // `MIN_PASSWORD_LENGTH`, or while there is nothing to import. The latter is found by comparing
  // texts: `countsText()` without counts gives the wording for nothing, and a preview with the
  // same wording has nothing to bring. Without `available` the preview and import controls give
  // way to a notice, but the archive can still be saved.
  return (
    <section
      id={SECTIONS.oldShop}
      aria-labelledby="old-shop-title"
      className="grid scroll-mt-2.5 gap-2.5 border-t border-line pt-3"
    >
      <h3 id="old-shop-title" className="font-semibold">
        Bring existing shop data — server PC
      </h3>
      <p className="text-sm text-muted">
        Read a native old Kavro POS .json or password-protected .mrvb backup. Import is allowed only into an empty shop
        database. The source backup stays unchanged.
      </p>
      <p className="text-sm text-muted">
        Products with current prices and stock, customers, suppliers, ledgers, sales, returns, purchases, expenses, day
        closes, cash book, employees, salaries, advances and attendance are added to the shared shop under a retired
        “Old Kavro POS (imported)” counter. Old sales, returns and purchases do not change stock again. Stock movement
        history and any record that cannot be represented are kept in an import archive you can save. Old user accounts,
        passwords, the machine identity and this PC's settings are never copied; make the cashier accounts again.
      </p>
      <p className="text-sm text-muted">
        A backup from any PC of a shop with several counters brings that shop itself back: bills, cash, open days and
        stock movement history stay with their counters, which you connect again afterwards.
      </p>
      {available ? (
        <>
          {panel.state && (
            <PanelForm
              panel={panel}
              action="ofFormer"
              variant="main"
              send={`Preview the backup of “${panel.state.counterId}”`}
              onSend={() =>
                look("ofFormer", () => shopChannel().server({ op: "legacyPreview", password, ofFormer: true }))
              }
            />
          )}
          <PanelForm
            panel={panel}
            action="legacyPreview"
            send="Choose backup and preview"
            onSend={() => look("legacyPreview", () => shopChannel().server({ op: "legacyPreview", password }))}
          >
            <PasswordField
              label="Old backup password (for .mrvb only)"
              autoComplete="off"
              maxLength={1024}
              value={password}
              onChange={typePassword}
            />
          </PanelForm>
          <div className="grid gap-2 rounded-lg bg-soft px-3.5 py-3">
            <p className="font-semibold">Coming from another company's POS?</p>
            <p className="text-sm text-muted">
              First import its backup or database on the Data Import page; this PC prepares the data without adding it
              anywhere. Then preview it here and import it into the shop.
            </p>
            <p className="font-semibold">Has this PC sold before?</p>
            <p className="text-sm text-muted">
              If nothing is prepared, the same button brings in what this PC has itself. Its bills, cash and open day
              stay with it, and its next Day Close counts them.
            </p>
            <div className="flex flex-wrap gap-2">
              <Button disabled={isBusy} onClick={() => openScreen("/data-import")}>
                Open Data Import
              </Button>
              <PanelButton
                panel={panel}
                action="legacyPreviewStaged"
                onClick={() => look("legacyPreviewStaged", () => shopChannel().server({ op: "legacyPreviewStaged" }))}
              >
                Preview data prepared in Data Import
              </PanelButton>
            </div>
          </div>
          {preview && (
            <PreviewBox preview={preview}>
              <p className="text-sm text-muted">
                {preview.inTheWay ??
                  "An encrypted .kvrodb recovery copy is saved before the import starts. Keep its password and file safe."}
              </p>
              <PanelForm
                panel={panel}
                action="legacyImport"
                send="Import listed data"
                variant="main"
                disabled={
                  (isCopied && recoveryPassword.length < MIN_PASSWORD_LENGTH) ||
                  countsText(preview.imported) === countsText()
                }
                onSend={importAll}
              >
                {isCopied && (
                  <PasswordField
                    label="Recovery-copy password (at least 6 characters)"
                    autoComplete="new-password"
                    maxLength={1024}
                    value={recoveryPassword}
                    onChange={typeRecoveryPassword}
                  />
                )}
              </PanelForm>
            </PreviewBox>
          )}
        </>
      ) : (
        <p className="text-warn">
          Stop the shop server and turn off its automatic start to preview or import an old backup. “Stop server” does
          both.
        </p>
      )}
      <PanelButton
        panel={panel}
        action="legacyArchiveExport"
        className="justify-self-start"
        onClick={() =>
          panel.act(
            "legacyArchiveExport",
            () => shopChannel().server({ op: "legacyArchiveExport" }),
            ({ filePath }) => `Import archive saved: ${filePath}`,
          )
        }
      >
        Save import archive
      </PanelButton>
      <PanelNote panel={panel} waiting="Working on the old POS backup. Keep Kavro POS open…" />
      {question}
    </section>
  );
}

/**
 * Shows what a preview found and holds back `children`, the import form, unless the destination
 * can take the data.
 */
function PreviewBox({ preview, children }: { preview: Partial<LegacyPreview>; children: ReactNode }) {
  // The preview is partial, so a missing list becomes an empty one and its part is left out.
  const { fileName, exportedAt, destinationEmpty, inTheWay, imported, archived = [], warnings = [] } = preview;
  const { skippedKeys = [] } = preview;
  // Either an empty database or something that can be put aside will do. With `destinationEmpty`
  // false and `inTheWay` set, the line reads "to be put aside" in the warning colour and the form
  // is shown. With `destinationEmpty` false and no `inTheWay`, it reads "import blocked" and there
  // is no form.
  const isReady = destinationEmpty || inTheWay !== undefined;
  return (
    <div className="form-section">
      <p className="font-semibold">
        {fileName}
        {exportedAt && ` · exported ${formatDateTime(exportedAt)}`}
      </p>
      <p className={destinationEmpty ? undefined : "text-bad"}>
        Destination:{" "}
        {destinationEmpty ? "empty and ready" : isReady ? "to be put aside" : "contains business data; import blocked"}
      </p>
      <p>Will import: {countsText(imported)}.</p>
      {archived.length > 0 && (
        <div>
          <p className="font-semibold">Kept in the import archive (not added to live records)</p>
          {archived.map(({ entity, count }) => (
            <p key={entity}>
              {entityLabel(entity)}: {count}
            </p>
          ))}
        </div>
      )}
      {warnings.map((warning) => (
        <p key={warning} className="text-warn">
          {warning}
        </p>
      ))}
      {skippedKeys.length > 0 && (
        <p className="text-sm break-words text-muted">Skipped local/private settings: {skippedKeys.join(", ")}</p>
      )}
      {isReady && children}
    </div>
  );
}
