/*
 * Shows a backup next to the current shop and lets the user confirm the restore or back out. While
 * the backup is still being read there is only a spinner; after that its text is parsed, the
 * current shop is read and the two are compared. Confirm restore appears only when the backup is
 * accepted and the current shop is known, and it stays disabled while another shop's name is asked
 * for and not yet typed. A protected backup is opened within the same card, and its text then
 * takes the place of what was given.
 */
import { TriangleAlert } from "lucide-react";
import { useEffect, useMemo, useRef, useState } from "react";
import { assertSameBusiness, type BackupData, parseShopBackup } from "../../../shared/backup/backupDocument";
import { isSameName } from "../../../shared/backup/sameShop";
import { useAuth } from "../../core/auth";
import { desktopMessage } from "../../core/desktopMessage";
import { formatDateTime } from "../../core/text/format";
import { Button, ConfirmationCard, ErrorLine, Spinner, TextField, useAction } from "../../kit";
import { RadioRow } from "../RadioRow";
import { ComparisonTable } from "./ComparisonTable";
import { nameToConfirm } from "./comparedRows";
import { currentShop } from "./currentShop";
import { LockedBackup } from "./LockedBackup";
import type { OpenedBackup } from "./useOpenedBackup";

interface Props {
  /** Nothing while it is still read. */
  backup: OpenedBackup | undefined;
  /** Restores it, with this shop's details and people or with its own. */
  onConfirm(keepShop: boolean, text: string): Promise<void>;
  onCancel(): void;
}

const TITLE = "Compare before restoring";
const REPLACED = "Business records will be replaced by the backup. A safety backup is saved first.";
const KEPT_BY_SERVER =
  "Only what this PC keeps for itself will be replaced by the backup. The shop server keeps the products, stock, accounts and bills of all counters, and they stay as they are there. A safety backup is saved first.";

/** A backup beside the shop whose data it is to replace. Nothing changes before the last press. */
export function BackupComparison({ backup, ...actions }: Props) {
  // The part with state is mounted only once the backup is there: its useState takes the first
  // value it is given, and would otherwise hold on to undefined.
  if (backup) return <OpenedComparison backup={backup} {...actions} />;
  return (
    <ConfirmationCard
      title={TITLE}
      icon={TriangleAlert}
      onCancel={actions.onCancel}
      actions={<Button onClick={actions.onCancel}>Cancel</Button>}
    >
      <Spinner label="Opening the backup…" />
    </ConfirmationCard>
  );
}

function OpenedComparison({ backup: given, onConfirm, onCancel }: Props & { backup: OpenedBackup }) {
  const { isShared } = useAuth();
  // Kept as state because LockedBackup replaces it with the readable text after the right
  // password. The new value has no filePath, so the password form goes away with it.
  const [backup, setBackup] = useState(given);
  const [current, setCurrent] = useState<BackupData>();
  const [keepsShop, keepShop] = useState(true);
  const [typedName, typeName] = useState("");
  const cancel = useRef<HTMLButtonElement>(null);
  // One error serves both steps: a failed reading of the current shop, set by hand below, and a
  // failed restore, set by run.
  const { busy, error, setError, run } = useAction("Restore failed. Try again.");

  useEffect(() => {
    // After a failure current stays undefined, so the comparison and the confirm button never
    // appear and Cancel is what remains.
    currentShop().then(setCurrent, () => setError("Shop details could not be read. Cancel and retry."));
  }, [setError]);

  // Parsing a large backup is slow work, so it is repeated only when the backup or the current
  // shop changes, not for each letter of the typed name.
  const document = useMemo(() => readOpened(backup, current), [backup, current]);
  const isSound = typeof document !== "string";
  // Undefined for the same shop, and then no name is asked for. Otherwise the typed text must
  // equal it exactly: "main store" does not unlock "Main Store".
  const askedName = isSound && current ? nameToConfirm(current, document.data) : undefined;
  // While this holds, an error takes the place of the description, and the error line at the
  // bottom is left out so that it is not shown twice.
  const isReading = isSound && !current;
  const description = isSound ? (isShared ? KEPT_BY_SERVER : REPLACED) : document;

  return (
    <ConfirmationCard
      title={TITLE}
      description={isReading ? error || "Reading current shop…" : description}
      icon={TriangleAlert}
      wide
      scrollBody
      busy={busy}
      focusRef={cancel}
      onCancel={onCancel}
      actions={
        <>
          <Button ref={cancel} disabled={busy} onClick={onCancel}>
            Cancel
          </Button>
          {isSound && current && (
            <Button
              variant="danger"
              busy={busy}
              disabled={askedName !== undefined && typedName !== askedName}
              onClick={() => run(() => onConfirm(keepsShop, backup.text))}
            >
              {busy ? "Restoring…" : "Confirm restore"}
            </Button>
          )}
        </>
      }
    >
      {isSound && current && (
        <>
          <p className="text-muted">
            {[given.fileName, document.exportedAt && formatDateTime(document.exportedAt)].filter(Boolean).join(" · ")}
          </p>
          <ComparisonTable current={current} backup={document.data} />
          <KeepChoice keepsShop={keepsShop} disabled={busy} onChoose={keepShop} />
          {askedName !== undefined && (
            <TextField
              label="Name of the backup's shop"
              hint={
                <>
                  {isSameName(current, document.data) ? "Another address or phone" : "Different shop"}: type{" "}
                  <b className="text-ink">{askedName}</b> to confirm replacement.
                </>
              }
              spellCheck={false}
              autoComplete="off"
              disabled={busy}
              value={typedName}
              onChange={typeName}
            />
          )}
          {busy && <Spinner label="Large backups can take a few minutes. Please keep the app open." />}
        </>
      )}
      {backup.filePath && /\.mrvb$/i.test(backup.filePath) && (
        <LockedBackup
          path={backup.filePath}
          onOpen={(text) => setBackup({ fileName: given.fileName, text, info: { ok: true } })}
        />
      )}
      {!isReading && <ErrorLine>{error}</ErrorLine>}
    </ConfirmationCard>
  );
}

/** The backup's document, or the sentence that says why it can't come into this shop. */
function readOpened({ info, text }: OpenedBackup, current: BackupData | undefined) {
  // A string as the result means refusal, an object means a parsed backup; the caller tells them
  // apart by type alone.
  if (!info.ok) return info.error || "Invalid backup.";
  try {
    const document = parseShopBackup(text);
    // On the first pass the current shop is not read yet and this check is skipped. Nothing can be
    // confirmed by then, and the memo runs again with the check as soon as the shop is there.
    if (current) assertSameBusiness(current, document.data);
    return document;
  } catch (failure) {
    return desktopMessage(failure, "Invalid backup.");
  }
}

interface ChoiceProps {
  keepsShop: boolean;
  disabled: boolean;
  onChoose(keepsShop: boolean): void;
}

/**
 * Holds no choice of its own: both rows follow keepsShop and report to onChoose. They are disabled
 * during a restore, because the value was already handed to onConfirm when it began.
 */
function KeepChoice({ keepsShop, disabled, onChoose }: ChoiceProps) {
  return (
    <fieldset disabled={disabled} className="grid gap-2 sm:grid-cols-2">
      <legend className="sr-only">Details, users and roles after the restore</legend>
      <RadioRow name="restored-details" isChosen={keepsShop} onChoose={() => onChoose(true)}>
        Keep this shop's details, users and roles
      </RadioRow>
      <RadioRow name="restored-details" isChosen={!keepsShop} onChoose={() => onChoose(false)}>
        Use the backup's details, users and roles
      </RadioRow>
      <p className="text-sm text-muted sm:col-span-2">
        {keepsShop
          ? "Your current usernames, passwords and role permissions stay."
          : "After restoring, sign in with the backup shop’s usernames and passwords."}{" "}
        This PC's registered e-mail stays unchanged.
      </p>
    </fieldset>
  );
}
