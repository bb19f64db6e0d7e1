/*
 * Shows what a transfer would bring over and collects the decisions it needs: the staff to bring,
 * the review of their shared permissions and the final tick. The choices and the actions behind
 * the buttons come from the `TransferReviewWork` object, so these components keep no state of
 * their own. `missingText` turns the open conditions into one sentence that both locks the
 * transfer button and explains why. The smaller components draw the record counts, the lists of
 * rights and the staff fields.
 */
import type { AccountTransfer, UpgradeView } from "../../../shared/bridge/upgradeOperations";
import { Checkbox, PasswordField, TextField } from "../../kit";
import { PanelButton } from "../panel/PanelButton";
import { entityLabel } from "../setup/legacyText";
import { keptHere } from "./keptHere";
import type { UpgradeProps } from "./UpgradePanel";
import { rightLabel } from "./upgradeSteps";
import type { TransferReviewWork } from "./useTransferReview";

/**
 * Each key has to begin with the four characters "biz_", because the heading is made by cutting
 * them off: "biz_phone" becomes "phone". An empty value is shown as a dash.
 */
const PROFILE = ["biz_name", "biz_owner", "biz_phone", "biz_address", "biz_currency", "biz_type"];
const allowed = (isAllowed: boolean) => (isAllowed ? "Allowed" : "Off");

/** What moves, what stays, and who becomes a cashier: looked through before anything is copied. */
export function TransferReview({ panel, view, review: work }: UpgradeProps & { review: TransferReviewWork }) {
  const { accounts, permissions, settings, isReviewed, setReviewed, select, review, transfer } = work;
  const { backupPath, profile, preview, stage } = view;
  const isBusy = panel.doing !== undefined;
  // A destination counts as full only when the preview says so outright. The "transferring" stage
  // is exempt, since an earlier attempt may have filled the database itself and the retry has to
  // stay possible.
  const missing = missingText({
    isFull: preview?.destinationEmpty === false && stage !== "transferring",
    hasPermissions: permissions !== undefined,
    isReviewed,
  });
  // The backup path and the shop profile appear as soon as they are known, but everything that
  // leads to a transfer waits for a preview. The rights and the cashier settings follow once the
  // permission review has delivered them.
  return (
    <>
      {backupPath && <p className="break-all">Safety backup: {backupPath}</p>}
      {profile && (
        <dl className="grid grid-cols-[auto_1fr] gap-x-4 gap-y-1">
          {PROFILE.map((key) => (
            <div key={key} className="contents">
              <dt className="text-muted first-letter:uppercase">{key.slice(4).replace("_", " ")}</dt>
              <dd>{profile[key] || "—"}</dd>
            </div>
          ))}
        </dl>
      )}
      {preview && (
        <section className="form-section">
          <h3 className="font-strong">Transfer review</h3>
          <MovedRecords preview={preview} />
          <p>
            Select staff to bring across. Manager and Custom roles become cashiers on this Main PC. All selected staff
            share the intersection of their old permissions; the administrator can adjust these later. No staff member
            receives server admin rights.
          </p>
          <p className="text-sm text-muted">
            So each of them may do only what all the people you tick here were allowed to do until now.
          </p>
          <StaffChoice view={view} accounts={accounts} disabled={isBusy} onSelect={select} />
          <PanelButton panel={panel} action="permissions" className="justify-self-start" onClick={review}>
            Review shared cashier permissions
          </PanelButton>
          {permissions && <Rights rights={permissions} label={rightLabel} />}
          {settings && (
            <details>
              <summary className="font-semibold">Cashier pages and screen actions</summary>
              <div className="mt-2 grid max-h-64 gap-2 overflow-y-auto">
                <h4 className="font-semibold">Pages</h4>
                <Rights rights={settings.cashierSidebar} />
                <h4 className="font-semibold">Screen actions</h4>
                <Rights rights={settings.cashierFeatures} />
              </div>
            </details>
          )}
          <Checkbox
            label="I reviewed the shop details, archive warnings, account mapping and shared permissions."
            checked={isReviewed}
            disabled={isBusy}
            onChange={setReviewed}
          />
          <div className="flex flex-wrap items-center gap-3">
            <PanelButton
              panel={panel}
              action="transfer"
              variant="main"
              disabled={missing !== ""}
              aria-describedby="transfer-needs"
              onClick={transfer}
            >
              Transfer and verify
            </PanelButton>
            <p id="transfer-needs" className="min-w-0 flex-1 text-muted">
              {missing}
            </p>
          </div>
        </section>
      )}
    </>
  );
}

/**
 * These are the three conditions for a transfer, reduced to flags so that `missingText` depends on
 * nothing else.
 */
interface Readiness {
  isFull: boolean;
  /**
   * True as soon as a permission result exists, even if no staff were chosen. Bringing nobody
   * across therefore still takes one press of the review button.
   */
  hasPermissions: boolean;
  isReviewed: boolean;
}

/** What has to be done before anything can be transferred. */
function missingText({ isFull, hasPermissions, isReviewed }: Readiness): string {
  // The order decides which sentence is seen, and a full destination comes first because nothing
  // on this screen can cure it. An empty destination with the box ticked but no permissions gives
  // the permission sentence, not the one about the tick.
  if (isFull) return "The shop server has data already, so nothing can be transferred into it.";
  if (!hasPermissions)
    return "First press “Review shared cashier permissions” above, also when you bring nobody across.";
  // The tick is asked for last, so its sentence appears once the permissions have been reviewed.
  return isReviewed ? "" : "First tick “I reviewed the shop details…” above.";
}

/**
 * Everything here comes from the preview and nothing is changed, so it can be drawn again after
 * each new preview.
 */
function MovedRecords({ preview }: { preview: NonNullable<UpgradeView["preview"]> }) {
  // `imported` maps an entity to its count, while `archived` is a list of such pairs joined into
  // one sentence, as in "A: 3, B: 5". `skippedKeys` are raw setting keys, which `keptHere` folds
  // into a few names, so ten keys may give a single phrase. Warnings serve as their own React keys
  // and should differ from each other.
  const { imported, destinationEmpty, warnings, skippedKeys, archived } = preview;
  return (
    <>
      <ul className="grid grid-cols-2 gap-x-6 gap-y-1 sm:grid-cols-3">
        {Object.entries(imported).map(([entity, count]) => (
          <li key={entity} className="first-letter:uppercase">
            {entityLabel(entity)}: <b>{count}</b>
          </li>
        ))}
      </ul>
      {!destinationEmpty && (
        <p className="text-bad">
          The destination already has data. Use an empty server database; existing records are never overwritten.
        </p>
      )}
      {warnings.map((warning) => (
        <p key={warning} className="text-warn">
          {warning}
        </p>
      ))}
      {skippedKeys.length > 0 && (
        <details>
          <summary className="font-semibold">Settings kept in the recovery copy</summary>
          <p className="mt-1 text-sm break-words text-muted">
            Old passwords and this PC's own settings are not imported. On this PC they stay as they are; other counters
            begin without them: {keptHere(skippedKeys)}.
          </p>
        </details>
      )}
      {archived.length > 0 && (
        <p>
          Kept in the import archive:{" "}
          {archived.map(({ entity, count }) => `${entityLabel(entity)}: ${count}`).join(", ")}. Save this archive later
          from Shop server.
        </p>
      )}
    </>
  );
}

/**
 * Without a `label` function the raw name is printed, as happens for the pages and screen actions.
 * A right that is false is still listed, as "Off", so the reader sees what cashiers will lack.
 */
function Rights({ rights, label = (name) => name }: { rights: Record<string, boolean>; label?(name: string): string }) {
  return (
    <ul className="grid gap-x-6 gap-y-0.5 text-sm sm:grid-cols-2">
      {Object.entries(rights).map(([name, isAllowed]) => (
        <li key={name}>
          {label(name)}: {allowed(isAllowed)}
        </li>
      ))}
    </ul>
  );
}

interface StaffProps {
  view: UpgradeView;
  /**
   * The ticked staff only. The full list on offer is `view.accounts`.
   */
  accounts: readonly AccountTransfer[];
  disabled: boolean;
  /**
   * Takes the complete new list, not a single change, so each caller has to carry over the entries
   * it leaves alone.
   */
  onSelect(accounts: AccountTransfer[]): void;
}

/**
 * Returns a bare array with one keyed block for each account, so the blocks sit directly in the
 * section of the caller. A view without accounts gives no blocks.
 */
function StaffChoice({ view, accounts, disabled, onSelect }: StaffProps) {
  return (view.accounts ?? []).map(({ id, name, role, username }) => {
    // Being in `accounts` is what ticks the box; there is no separate flag. Unticking removes the
    // entry together with the typed username and password, so ticking again starts from the old
    // username.
    const chosen = accounts.find((account) => account.id === id);
    // Replaces the entry with the same id by a changed copy and keeps the others and their order.
    // With ids 1 and 2 chosen, typing a password for 2 passes on the same object for 1 and a new
    // one for 2. An id that is not in the list would change nothing, but the fields are drawn for
    // chosen staff only.
    const change = (changes: Partial<AccountTransfer>) =>
      onSelect(accounts.map((account) => (account.id === id ? { ...account, ...changes } : account)));
    return (
      <div key={id} className="grid gap-2">
        <Checkbox
          label={`${name} (${role} → Cashier)`}
          checked={chosen !== undefined}
          disabled={disabled}
          onChange={(isChosen) =>
            onSelect(
              isChosen
                ? [...accounts, { id, username, password: "" }]
                : accounts.filter((account) => account.id !== id),
            )
          }
        />
        {chosen && (
          <div className="grid grid-cols-2 gap-2 pl-6">
            <TextField
              label="Username"
              maxLength={60}
              disabled={disabled}
              value={chosen.username}
              onChange={(typed) => change({ username: typed })}
            />
            <PasswordField
              label="New temporary password"
              autoComplete="new-password"
              maxLength={1024}
              disabled={disabled}
              value={chosen.password}
              onChange={(password) => change({ password })}
            />
          </div>
        )}
      </div>
    );
  });
}
