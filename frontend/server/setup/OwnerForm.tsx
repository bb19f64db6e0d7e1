/*
 * Asks for the first administrator of the shop's server, or names the one it has. `useOwner`
 * decides which of the two is shown. A new owner is checked in the form, sent through the shared
 * `panel`, and then announced as a server change, so that the owner is read again and the form
 * gives way to the name.
 */
import type { ServerStatus } from "../../../shared/bridge/serverOperations";
import { PasswordField, PausedFields, TextField, useForm } from "../../kit";
import { SECTIONS } from "../guide/guideSteps";
import { PanelButton } from "../panel/PanelButton";
import { announceServerChange, useOwner } from "../panel/serverChange";
import { shopChannel } from "../panel/shopChannel";
import { useLead } from "../panel/useLead";
import type { Panel } from "../panel/usePanel";
import { checkOwner } from "./serverForms";

/**
 * `username` is only the proposal that the form starts with. `isBlocked` pauses the fields and the
 * button together.
 */
interface Props {
  panel: Panel<ServerStatus>;
  isBlocked: boolean;
  username: string;
  /** The password is asked for a second time. */
  isTypedTwice: boolean;
  /** The server can't be started yet: it waits for the rest of the upgrade. */
  startsLater: boolean;
  /** The settings have just been saved here. */
  isNext: boolean;
}

/** Creates the shop's administrator in its new database, or says who that is. */
export function OwnerForm(props: Props) {
  // Three cases: `undefined` while it is not known, `null` when there is no owner, otherwise the
  // name. Showing nothing in the first case keeps the form from flashing up in a shop that has an
  // owner.
  const owner = useOwner();
  if (owner === undefined) return null;
  if (owner === null) return <NewOwner {...props} />;
  return (
    <p id={SECTIONS.owner} className="scroll-mt-2.5 border-t border-line pt-3 break-words">
      Server administrator: {owner}, with the password given when it was made
    </p>
  );
}

function NewOwner({ panel, isBlocked, username: proposed, isTypedTwice, startsLater, isNext }: Props) {
  // When the password is typed once, it is copied into `again`, so the same check serves both
  // forms without complaining about a field that is not shown.
  const form = useForm({ username: proposed, password: "", again: "" }, (owner) =>
    checkOwner(isTypedTwice ? owner : { ...owner, again: owner.password }),
  );

  // Leads the person to this form only after the settings were saved here, and waits until the
  // form is usable and no action is running.
  const lead = useLead<HTMLFormElement>(isNext && !isBlocked && panel.doing === undefined);
  // The trimmed name is the one sent and shown: " nadia " becomes "nadia".
  const username = form.values.username.trim();

  const prepare = async () => {
    const { password } = form.values;
    // The password is taken out first and the fields emptied before the request, so it does not
    // stay on the page while waiting. After a refusal it must be typed again; the username
    // remains.
    form.change({ password: "", again: "" });
    await panel.act(
      "provision",
      () => shopChannel().server({ op: "provision", username, password }),
      startsLater
        ? `Initial shop owner created. At the end of the upgrade you sign in as “${username}”.`
        : "Initial shop owner created. You can now explicitly start the server after TLS setup.",
    );
    // Runs whatever the answer was. A refusal may mean that an owner was made in another window,
    // and reading again then replaces this form.
    announceServerChange();
  };
  // The username field is marked for selecting as a whole only while it still holds the proposal;
  // `|| undefined` leaves the attribute out otherwise, instead of writing "false".
  return (
    <form
      ref={lead}
      id={SECTIONS.owner}
      noValidate
      className="grid scroll-mt-2.5 gap-3 border-t border-line pt-3"
      onSubmit={form.submit(prepare)}
    >
      <div>
        <h3 className="font-semibold">Initial owner setup</h3>
        <p className="text-sm text-muted">
          The shop server has accounts of its own: choose the username and the password of its administrator.
        </p>
      </div>
      <PausedFields disabled={isBlocked} className="grid min-w-0 items-start gap-3 sm:grid-cols-3">
        <TextField
          label="Owner username"
          maxLength={60}
          data-selects-whole={username === proposed || undefined}
          {...form.field("username")}
        />
        <PasswordField
          label="New owner password"
          autoComplete="new-password"
          maxLength={1024}
          {...form.field("password")}
        />
        {isTypedTwice && (
          <PasswordField
            label="Confirm new owner password"
            autoComplete="new-password"
            maxLength={1024}
            {...form.field("again")}
          />
        )}
      </PausedFields>
      <div className="flex flex-wrap items-center gap-3">
        <PanelButton panel={panel} action="provision" type="submit" disabled={isBlocked}>
          Prepare initial shop owner
        </PanelButton>
        {username && !isBlocked && (
          <p className="min-w-0 break-words text-muted">
            You will sign in as <b className="text-ink">{username}</b>.
          </p>
        )}
      </div>
    </form>
  );
}
