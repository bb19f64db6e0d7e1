/*
 * Edits the port of the shop server and the database behind it, and saves both in one action on
 * the parent's panel. The fields start from the current status, are checked by checkSettings and
 * go out as one of two operations, depending on whether the built-in database is ticked. Two locks
 * apply: one pauses the form while the server is at work or an action runs, the other also holds
 * the choice of database once the server is configured. After a save the parent hears whether it
 * was the first one.
 */
import type { ServerStatus } from "../../../shared/bridge/serverOperations";
import { Checkbox, NumberField, PasswordField, PausedFields, TextField, useForm } from "../../kit";
import { PanelButton } from "../panel/PanelButton";
import { announceServerChange } from "../panel/serverChange";
import { shopChannel } from "../panel/shopChannel";
import type { Panel } from "../panel/usePanel";
import { checkSettings, isAtWork, settingsOf } from "./serverForms";

interface Props {
  /**
   * This is the panel of the whole setup section, so starting the server or preparing the owner
   * pauses this form as well.
   */
  panel: Panel<ServerStatus>;
  status: ServerStatus;
  /** The settings are there for the first time. */
  onFirstSave(): void;
}

/** Which database keeps the shop, and at which port the counters find it. Once saved, the database stays the same. */
export function ServerSettingsForm({ panel, status, onFirstSave }: Props) {
  // The status gives only the starting values. The parent keys this form by revision, so a new
  // revision mounts a fresh form instead of changing the fields of this one.
  const form = useForm(settingsOf(status), checkSettings);
  const { isBuiltIn, databaseName, databaseUser, databasePassword } = form.values;
  // A server that is stopped, has failed or has no known phase does not block the form; a running
  // one does.
  const isBlocked = isAtWork(status) || panel.doing !== undefined;
  // For a stopped server that is already configured, isBlocked is false and isFixed is true: port,
  // username and password can be edited, but not the built-in choice, the database name or the
  // database port.
  const isFixed = isBlocked || status.configured;

  const save = async () => {
    const port = Number(form.values.port);
    // The revision that these fields were filled from goes along with the new settings; null says
    // that there was none yet.
    const expectedRevision = status.revision ?? null;
    const databasePort = Number(form.values.databasePort);
    // The password leaves the form before the request starts. The request still has it, because
    // databasePassword was read from the values of this render. After a failure it must be typed
    // again.
    form.change({ databasePassword: "" });
    // The built-in choice sends only the port and the revision; name and credentials left in the
    // hidden fields stay out of the request.
    const saved = await panel.act(
      "configure",
      () =>
        isBuiltIn
          ? shopChannel().server({ op: "configureBuiltIn", port, expectedRevision })
          : shopChannel().server({
              op: "configure",
              databaseName,
              databasePort,
              databaseUser,
              databasePassword,
              port,
              expectedRevision,
            }),
      "Verified server settings saved in protected storage.",
    );
    // The status is the one from the render that started the save, so configured still tells how
    // things stood before it. Later saves do not report a first one.
    if (saved && !status.configured) onFirstSave();
    // This runs after a save that did not succeed, too.
    announceServerChange();
  };
  return (
    <form noValidate className="grid gap-3 border-t border-line pt-3" onSubmit={form.submit(save)}>
      <Checkbox
        label="Use the built-in shop database (recommended)"
        hint="Created and started on this PC automatically; only this PC can reach it. No database password to type."
        checked={isBuiltIn}
        disabled={isFixed}
        onChange={(checked) => form.change({ isBuiltIn: checked })}
      />
      <PausedFields disabled={isBlocked} className="grid min-w-0 items-start gap-3 sm:grid-cols-3">
        <NumberField label="Private HTTPS port" decimals={0} {...form.field("port")} />
        {!isBuiltIn && (
          <>
            <TextField
              label="Isolated database name"
              maxLength={57}
              disabled={isFixed}
              {...form.field("databaseName")}
            />
            <NumberField label="Local database port" decimals={0} disabled={isFixed} {...form.field("databasePort")} />
            <TextField label="Database username" maxLength={63} {...form.field("databaseUser")} />
            <PasswordField label="Database password" maxLength={1024} {...form.field("databasePassword")} />
          </>
        )}
      </PausedFields>
      {!isBuiltIn && (
        <p className="text-sm text-muted">
          Only 127.0.0.1 databases named kavro_pos_mc_dev_… are accepted for a separately installed database. Re-enter
          database credentials when updating settings.
        </p>
      )}
      <PanelButton
        panel={panel}
        action="configure"
        type="submit"
        variant={status.configured ? "secondary" : "main"}
        disabled={isBlocked}
        className="justify-self-start"
      >
        Verify and save
      </PanelButton>
    </form>
  );
}
