/*
 * Gets the address of a shop server by search, by typing or from this PC's own server, and sends
 * it to be configured. The first sending carries no code; the server's code that comes back must
 * be confirmed, and a second sending with that code completes the connection. A person confirms it
 * on a card, except when it equals the code of the server on this very PC. The pairing object does
 * the requests and holds the trusted state, while the address, search results and code to compare
 * live here.
 */
import { Search, ShieldCheck } from "lucide-react";
import { useRef, useState } from "react";
import type { DiscoveredServer } from "../../../shared/bridge/pairingOperations";
import { Button, ConfirmationCard, TextField } from "../../kit";
import { PanelForm } from "../panel/PanelForm";
import { dataOf, shopChannel } from "../panel/shopChannel";
import type { Pairing } from "./usePairing";

interface Props {
  pairing: Pairing;
  /**
   * Shortens the button text, adds the line about typing the address and puts the focus on the
   * search button at the start.
   */
  firstRun: boolean;
  /** Only servers that have its shop are found. */
  isReturning: boolean;
  /**
   * Locks the address form and hides the search.
   */
  disabled: boolean;
}

/** Finds the shop server or takes its address, and trusts it once a person has compared its code. */
export function ConnectToServer({ pairing, firstRun, isReturning, disabled }: Props) {
  const { panel, view, isAway, ownServer = "", take } = pairing;
  // Undefined means that nobody has typed or picked an address yet.
  const [typed, type] = useState<string>();
  // Uses ?? so that a field which the user has cleared stays cleared; with || the address of the
  // own server would come back at once.
  const url = typed ?? ownServer;
  const address = useRef<HTMLInputElement>(null);
  // Undefined before the first search, and an empty list after one that found nothing. The hint to
  // check the network depends on that difference.
  const [servers, setServers] = useState<readonly DiscoveredServer[]>();
  const [isSearching, setSearching] = useState(false);
  // The code that waits for a person's decision; the card is open as long as it is set.
  const [shownCode, compare] = useState<string>();
  const isBusy = panel.doing !== undefined;
  // True without a trusted server, or with one that is away. It brings up the search and makes
  // connecting the main action.
  const isMissing = !view.trusted || isAway;

  const search = async () => {
    setSearching(true);
    // A failed search is treated like one without results. Catching it here also makes sure that
    // the busy state below is ended.
    const found = await dataOf(shopChannel().pairing({ op: "discover" })).catch(() => undefined);
    setServers(found?.servers ?? []);
    setSearching(false);
  };
  // Runs once without a code and once with it. Example: the first run returns "AB12"; if this PC's
  // own server has "AB12" too, the function calls itself with it, otherwise the card shows it and
  // "Yes" starts the second run. If the own code can't be read it is undefined, matches nothing,
  // and the person has to compare.
  const connect = async (code?: string): Promise<void> => {
    // The code is sent just when it has been confirmed. Spaces around a pasted address are removed
    // here, while the field keeps what was typed.
    const outcome = await take("configure", () =>
      shopChannel().pairing({ op: "configure", url: url.trim(), ...(code && { code }) }),
    );
    // In the second run this is undefined whatever comes back, so the function can't call itself
    // again and the card closes, even if the request failed. The message about a failure is left
    // to the panel.
    const shown = code ? undefined : outcome?.code;
    // Whoever sits at the server PC needs no second screen for that.
    if (shown && ownServer && shown === (await ownCode())) return connect(shown);
    compare(shown);
  };
  return (
    <>
      {isMissing && !disabled && (
        <div className="grid gap-2">
          <Button
            icon={Search}
            busy={isSearching}
            disabled={isBusy}
            onClick={search}
            className="justify-self-start"
            autoFocus={firstRun && !view.trusted && servers === undefined}
          >
            {isSearching ? "Looking for the shop server…" : "Find the shop server on this network"}
          </Button>
          {servers?.length === 0 && (
            <p role="status" className="text-warn">
              {isReturning ? "No server with the shop of this PC answered." : "No shop server answered."} Check that the
              server is running and on the same network (cable or Wi-Fi), or type its address.
            </p>
          )}
          {servers?.map((server, index) => (
            <button
              key={server.url}
              type="button"
              aria-pressed={server.url === url}
              disabled={isBusy}
              // biome-ignore lint/a11y/noAutofocus: whoever has searched by the keyboard takes the first one with Enter
              autoFocus={index === 0 && !typed}
              onClick={() => {
                // Picking a server fills in its address and doesn't connect yet.
                type(server.url);
                // Moves the focus to the address field, from which the form can be sent.
                address.current?.focus();
              }}
              className="card px-3 py-2 text-left hover:border-focus aria-pressed:border-focus aria-pressed:ring-1 aria-pressed:ring-focus"
            >
              <span className="block font-semibold">{server.url}</span>
              <span className="text-sm text-muted">
                Server code <b className="font-mono text-ink">{server.code}</b> — it must match the server PC
              </span>
            </button>
          ))}
        </div>
      )}
      {firstRun && isMissing && <p className="text-muted">or type the address</p>}
      <PanelForm
        panel={panel}
        action="configure"
        send={firstRun ? "Connect" : "Connect and compare the server code"}
        variant={isMissing ? "main" : "secondary"}
        disabled={disabled || !url.trim()}
        onSend={connect}
      >
        <TextField
          ref={address}
          label="Shop server address"
          maxLength={200}
          placeholder="https://192.168.1.10:8443"
          disabled={disabled}
          value={url}
          onChange={type}
        />
      </PanelForm>
      {shownCode && (
        <CompareCode
          code={shownCode}
          busy={isBusy}
          onMatch={() => connect(shownCode)}
          onDiffer={() => {
            // Dropping the code closes the card. The second sending never happens, so this code
            // isn't confirmed.
            compare(undefined);
            panel.say("Action cancelled.");
          }}
        />
      )}
    </>
  );
}

/** By which counters know the server of this PC. */
const ownCode = () =>
  dataOf(shopChannel().serverTls({ op: "status" })).then(
    ({ comparisonCode }) => comparisonCode,
    () => undefined,
  );

/**
 * Both answers are left to the parent, and closing the card counts as "different".
 */
interface CompareProps {
  code: string;
  busy: boolean;
  onMatch(): void;
  onDiffer(): void;
}

/** Whoever stands between this PC and the server would show another code. */
function CompareCode({ code, busy, onMatch, onDiffer }: CompareProps) {
  // Gets the focus first, so that a careless Enter declines; trusting a server takes a deliberate
  // move to the other button.
  const different = useRef<HTMLButtonElement>(null);
  return (
    <ConfirmationCard
      icon={ShieldCheck}
      tone="info"
      title="Does the server PC show the same code?"
      description="Look at Settings → System → “Shop server certificate” on the server PC. Go on only when both codes are the same."
      busy={busy}
      focusRef={different}
      onCancel={onDiffer}
      actions={
        <>
          <Button ref={different} disabled={busy} onClick={onDiffer}>
            No, it is different
          </Button>
          <Button variant="main" busy={busy} onClick={onMatch}>
            Yes, the codes match
          </Button>
        </>
      }
    >
      <p className="rounded-lg bg-soft px-4 py-3 text-center font-mono text-xl font-strong tracking-wide break-all">
        {code}
      </p>
    </ConfirmationCard>
  );
}
