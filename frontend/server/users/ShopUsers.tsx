/*
 * Shows the shop's cashiers grouped by counter, with a form for adding one. `readCashiers`
 * supplies the panel's state, which also decides whether the section appears at all. The one panel
 * is handed to the form, the rows and the note, so that they share the running action.
 * `CashierRow` imports `CounterChoice` from here while being imported itself; that works because
 * each is used only at rendering, not while the modules load.
 */
import { RefreshCw, UserPlus, Users } from "lucide-react";
import { useState } from "react";
import {
  COUNTER_SESSION_CHANGED,
  COUNTER_SETUP_CHANGED,
  SHOP_SERVER_CHANGED,
} from "../../../shared/bridge/counterChannel";
import type { CashierCounter, ShopUser } from "../../../shared/bridge/serverOperations";
import { MIN_PASSWORD_LENGTH } from "../../../shared/people/accounts";
import { FormSection, IconButton, SelectField, TextField } from "../../kit";
import { PanelForm } from "../panel/PanelForm";
import { PanelNote } from "../panel/PanelNote";
import { dataOf, shopChannel } from "../panel/shopChannel";
import { type Panel, usePanel } from "../panel/usePanel";
import { CashierRow } from "./CashierRow";
import { temporaryPassword } from "./temporaryPassword";

export interface Cashiers {
  /** Whether somebody is signed in who may look after them. */
  isShown: boolean;
  /**
   * Without administrators: `readCashiers` filters them out.
   */
  users: readonly ShopUser[];
  counters: readonly CashierCounter[];
}

/**
 * The status is asked for first, because the lists are requested only for a signed-in
 * administrator who has no password change outstanding. For anybody else the answer is a hidden,
 * empty state and not an error.
 */
async function readCashiers(): Promise<Cashiers> {
  const channel = shopChannel();
  const { signedIn, isAdmin, mustChangePassword } = await dataOf(channel.status());
  if (!signedIn || !isAdmin || mustChangePassword) return { isShown: false, users: [], counters: [] };
  // Both lists are requested at once. A missing list counts as empty, while a rejection of either
  // request rejects the whole read.
  const [{ users = [] }, { counters = [] }] = await Promise.all([
    dataOf(channel.users({ op: "usersList" })),
    dataOf(channel.users({ op: "usersCounters" })),
  ]);
  return { isShown: true, users: users.filter((user) => !user.isAdmin), counters };
}

/**
 * A counter with the id "2" reads "2 (server PC)" on the server and plain "2" elsewhere.
 */
export const counterLabel = ({ counterId, isServer }: CashierCounter) =>
  isServer ? `${counterId} (server PC)` : counterId;

/** The cashiers of the shared shop, counter by counter. */
export function ShopUsers() {
  const panel = usePanel({
    read: readCashiers,
    unavailable: "The shop's cashiers could not be read. Check the connection and retry.",
    unfinished: "The action could not complete. Check the connection and retry.",
    cancelled: "",
    hears: [COUNTER_SESSION_CHANGED, COUNTER_SETUP_CHANGED, SHOP_SERVER_CHANGED],
  });
  // The id of the user whose password form is open. One id for the whole list, instead of a flag
  // in each row, means that opening a second form closes the first.
  const [resetting, reset] = useState<string>();
  // Nothing is drawn before there is a state either, so the section doesn't flash up for somebody
  // who may not see it. The hooks have to stay above this return.
  if (!panel.state?.isShown) return null;
  const { users, counters } = panel.state;
  return (
    <FormSection icon={Users} title="Shop users">
      <p className="text-muted">
        Each cashier works on one counter; a counter can have several cashiers, one signed in at a time. The password
        you give is temporary — the cashier sets their own at first sign-in.
      </p>
      <NewCashier panel={panel} counters={counters} />
      {counters.length === 0 && (
        <p className="text-warn">No counter is paired yet. Pair a counter first, then add its cashiers.</p>
      )}
      {counters.map((counter) => {
        const cashiers = users.filter(({ counterId }) => counterId === counter.counterId);
        return (
          <section key={counter.counterId} className="grid gap-1.5">
            <h3 className="font-semibold">
              {counterLabel(counter)}
              {!counter.enabled && " — disabled"}
            </h3>
            {cashiers.length === 0 && <p className="text-muted">No cashier on this counter.</p>}
            {cashiers.map((user) => (
              <CashierRow
                key={user.id}
                panel={panel}
                user={user}
                counters={counters}
                isResetting={user.id === resetting}
                onReset={(isOpen) => reset(isOpen ? user.id : undefined)}
              />
            ))}
          </section>
        );
      })}
      <PanelNote panel={panel} waiting="Working…" />
    </FormSection>
  );
}

function NewCashier({ panel, counters }: { panel: Panel<Cashiers>; counters: readonly CashierCounter[] }) {
  const [name, typeName] = useState("");
  const [password, typePassword] = useState("");
  const [chosen, choose] = useState("");
  // The trimmed name is both measured and sent: " al " has two letters that count and is too
  // short.
  const username = name.trim();
  // Until somebody chooses, the first counter is taken. It is worked out at each rendering and not
  // stored, so it follows when the list changes. With no counters it is "", which keeps
  // `isComplete` false.
  const counterId = chosen || (counters[0]?.counterId ?? "");
  const isComplete = username.length >= 3 && password.length >= MIN_PASSWORD_LENGTH && counterId !== "";

  // The name and password are emptied once the action has ended, but the chosen counter stays, so
  // that several cashiers can be added to the same one in a row.
  const add = async () => {
    await panel.act(
      "add",
      () => shopChannel().users({ op: "userCreate", username, password, counterId }),
      `Cashier “${username.toLowerCase()}” added. Give them the temporary password.`,
    );
    typeName("");
    typePassword("");
  };
  return (
    <PanelForm
      panel={panel}
      action="add"
      send="Add cashier"
      variant="main"
      icon={UserPlus}
      disabled={!isComplete}
      onSend={add}
    >
      <TextField label="Cashier username" placeholder="Username" maxLength={60} value={name} onChange={typeName} />
      <TextField
        label="Temporary password"
        placeholder="Temporary password"
        maxLength={128}
        spellCheck={false}
        value={password}
        onChange={typePassword}
        end={
          <IconButton
            icon={RefreshCw}
            label="Suggest a temporary password"
            onClick={() => typePassword(temporaryPassword())}
          />
        }
      />
      <CounterChoice
        label="Counter"
        counters={counters}
        disabled={counters.length === 0}
        value={counterId}
        onChange={choose}
      />
    </PanelForm>
  );
}

interface ChoiceProps {
  label: string;
  hideLabel?: boolean;
  counters: readonly CashierCounter[];
  disabled: boolean;
  value: string;
  onChange(counterId: string): void;
}

/** One of the counters. A chosen one that is gone stays in sight, so that the list never shows another one as chosen. */
export function CounterChoice({ counters, ...field }: ChoiceProps) {
  // With the value "3" and only the counters "1" and "2", an extra option "3" is put first; having
  // no `value` of its own, it uses its text as one, so the field still matches it. An empty value
  // needs no such option.
  const isKnown = field.value === "" || counters.some(({ counterId }) => counterId === field.value);
  return (
    <SelectField {...field}>
      {!isKnown && <option>{field.value}</option>}
      {counters.map((counter) => (
        <option key={counter.counterId} value={counter.counterId}>
          {counterLabel(counter)}
        </option>
      ))}
    </SelectField>
  );
}
