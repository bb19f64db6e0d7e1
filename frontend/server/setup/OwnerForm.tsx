import type { ServerStatus } from "../../../shared/bridge/serverOperations";
import { PasswordField, PausedFields, TextField, useForm } from "../../kit";
import { SECTIONS } from "../guide/guideSteps";
import { PanelButton } from "../panel/PanelButton";
import { announceServerChange } from "../panel/serverChange";
import { shopChannel } from "../panel/shopChannel";
import type { Panel } from "../panel/usePanel";
import { checkOwner } from "./serverForms";

interface Props {
  panel: Panel<ServerStatus>;
  isBlocked: boolean;
  username: string;
  /** The password is asked for a second time. */
  isTypedTwice: boolean;
}

/** Creates the shop's administrator in its new database. */
export function OwnerForm({ panel, isBlocked, username: proposed, isTypedTwice }: Props) {
  const form = useForm({ username: proposed, password: "", again: "" }, (owner) =>
    checkOwner(isTypedTwice ? owner : { ...owner, again: owner.password }),
  );

  const prepare = async () => {
    const { password } = form.values;
    const username = form.values.username.trim();
    form.change({ password: "", again: "" });
    let ownerReady = false;
    await panel.act(
      "provision",
      async () => {
        const answer = await shopChannel().server({ op: "provision", username, password });
        ownerReady = answer.ok ? answer.data.ownerCreated === true : answer.error.includes("already complete");
        return answer;
      },
      "Initial shop owner created. You can now explicitly start the server after TLS setup.",
    );
    announceServerChange({ ownerReady });
  };
  return (
    <form
      id={SECTIONS.owner}
      noValidate
      className="grid scroll-mt-2.5 gap-3 border-t border-line pt-3"
      onSubmit={form.submit(prepare)}
    >
      <div>
        <h3 className="font-semibold">Initial owner setup</h3>
        <p className="text-sm text-muted">
          Creates the shop administrator in the new, empty shop database. Existing shops and accounts are refused.
        </p>
      </div>
      <PausedFields disabled={isBlocked} className="grid min-w-0 items-start gap-3 sm:grid-cols-3">
        <TextField label="Owner username" maxLength={60} {...form.field("username")} />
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
      <PanelButton panel={panel} action="provision" type="submit" disabled={isBlocked} className="justify-self-start">
        Prepare initial shop owner
      </PanelButton>
    </form>
  );
}
