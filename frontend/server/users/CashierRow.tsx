/*
 * Draws one cashier with the controls for moving, blocking, removing and giving a new password.
 * Each of these sends its request through the shared panel's `act`, under a key that carries the
 * user's id. The row keeps no copy of the user: what it shows comes from its props. Whether the
 * password form is open is decided by the parent through `isResetting` and `onReset`, and only the
 * half-typed password lives here.
 */
import { RefreshCw } from "lucide-react";
import { useState } from "react";
import type { CashierCounter, ShopUser, UsersOperations } from "../../../shared/bridge/serverOperations";
import { MIN_PASSWORD_LENGTH } from "../../../shared/people/accounts";
import { Badge, Button, IconButton, TextField } from "../../kit";
import { PanelButton } from "../panel/PanelButton";
import { PanelForm } from "../panel/PanelForm";
import { shopChannel } from "../panel/shopChannel";
import type { Panel } from "../panel/usePanel";
import { type Cashiers, CounterChoice } from "./ShopUsers";
import { temporaryPassword } from "./temporaryPassword";

interface Props {
  panel: Panel<Cashiers>;
  user: ShopUser;
  counters: readonly CashierCounter[];
  /** A new password is being given; in one row at a time. */
  isResetting: boolean;
  onReset(isOpen: boolean): void;
}

/**
 * What one control may change. The user's id is left out because `change` adds it, and everything
 * is optional so that a control names only its own field.
 */
type Change = Partial<Omit<UsersOperations["userUpdate"]["request"], "userId">>;

export function CashierRow({ panel, user, counters, isResetting, onReset }: Props) {
  const { id: userId, username, enabled, counterId } = user;
  // This looks at the whole panel, not at this row: an action on one cashier also disables these
  // controls in the rows of the others.
  const isBusy = panel.doing !== undefined;
  // Moving, blocking and a new password share this key, and the password form gets it too. For
  // user 7 it is "change 7", apart from "remove 7".
  const changing = `change ${userId}`;
  // Fields that a control doesn't name go out as null. `changes` is spread last so that it wins
  // over those nulls: blocking sends `enabled: false` with `password` and `counterId` null. Spread
  // first, it would be overwritten.
  const change = (changes: Change, done: string) =>
    panel.act(
      changing,
      () =>
        shopChannel().users({ op: "userUpdate", userId, enabled: null, password: null, counterId: null, ...changes }),
      done,
    );
  return (
    <div className="grid gap-2 rounded-lg bg-soft px-3 py-2">
      <div className="flex flex-wrap items-center gap-2">
        <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2 gap-y-1">
          <p className="min-w-0 font-semibold wrap-anywhere">{username}</p>
          <AccountBadge user={user} />
        </div>
        <div className="w-44">
          <CounterChoice
            label={`Move ${username} to counter`}
            hideLabel
            counters={counters}
            disabled={isBusy}
            value={counterId}
            onChange={(next) => change({ counterId: next }, `${username} moved to ${next}.`)}
          />
        </div>
        <Button
          size="sm"
          className="min-w-19"
          disabled={isBusy}
          onClick={() => change({ enabled: !enabled }, `${username} ${enabled ? "blocked" : "unblocked"}.`)}
        >
          {enabled ? "Block" : "Unblock"}
        </Button>
        <Button size="sm" disabled={isBusy} aria-expanded={isResetting} onClick={() => onReset(true)}>
          New password
        </Button>
        <PanelButton
          panel={panel}
          action={`remove ${userId}`}
          size="sm"
          onClick={() =>
            panel.act(
              `remove ${userId}`,
              () => shopChannel().users({ op: "userArchive", userId }),
              `${username} removed. Their past sales stay in the records.`,
            )
          }
        >
          Remove
        </PanelButton>
      </div>
      {isResetting && (
        <NewPassword
          panel={panel}
          action={changing}
          username={username}
          onSave={async (password) => {
            // The form stays open until the action has ended. Closing it earlier would unmount it
            // while its own request is still running.
            await change({ password }, `New temporary password set for ${username}.`);
            onReset(false);
          }}
          onCancel={() => onReset(false)}
        />
      )}
    </div>
  );
}

function AccountBadge({ user: { enabled, mustChangePassword } }: { user: ShopUser }) {
  // The order decides what is shown: a blocked cashier who also still has a temporary password is
  // only "Blocked".
  if (!enabled) return <Badge tone="bad">Blocked</Badge>;
  if (mustChangePassword) return <Badge tone="warn">Waiting for first sign-in (temporary password)</Badge>;
  return <Badge tone="good">Active</Badge>;
}

interface PasswordProps {
  panel: Panel<Cashiers>;
  action: string;
  username: string;
  onSave(password: string): void;
  onCancel(): void;
}

function NewPassword({ panel, action, username, onSave, onCancel }: PasswordProps) {
  // The form is mounted only while its row is being reset, so each opening starts with an empty
  // field.
  const [password, type] = useState("");
  return (
    <div className="flex flex-wrap gap-2">
      <PanelForm
        panel={panel}
        action={action}
        send="Save"
        variant="main"
        disabled={password.length < MIN_PASSWORD_LENGTH}
        onSend={() => onSave(password)}
      >
        <TextField
          label={`New temporary password for ${username}`}
          hideLabel
          placeholder="Temporary password"
          maxLength={128}
          spellCheck={false}
          autoFocus
          value={password}
          onChange={type}
          end={<IconButton icon={RefreshCw} label="Suggest" onClick={() => type(temporaryPassword())} />}
        />
      </PanelForm>
      <Button disabled={panel.doing !== undefined} onClick={onCancel}>
        Cancel
      </Button>
    </div>
  );
}
