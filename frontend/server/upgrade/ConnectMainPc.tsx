/*
 * Walks through the three parts of the last upgrade step: starting the server, pairing this PC
 * with it, and verifying the connection before the upgrade ends. The caller holds the part number
 * and changes it through `show`. Progress comes from two status requests made together, read
 * through a panel that listens for server and counter changes. That progress unlocks the way from
 * pairing to verification and tells the lead hooks which button comes next.
 */
import { COUNTER_SETUP_CHANGED, SHOP_SERVER_CHANGED } from "../../../shared/bridge/counterChannel";
import { useAuth } from "../../core/auth";
import { Button } from "../../kit";
import { ServerTls } from "../certificate/ServerTls";
import { CounterConnection } from "../connection/CounterConnection";
import { CounterPairing } from "../pairing/CounterPairing";
import { CONNECT_THIS_PC } from "../pairing/pairingText";
import { PanelButton } from "../panel/PanelButton";
import { dataOf, shopChannel } from "../panel/shopChannel";
import { useLead } from "../panel/useLead";
import { usePanel } from "../panel/usePanel";
import { ShopServerSetup } from "../setup/ShopServerSetup";
import type { UpgradeProps } from "./UpgradePanel";

interface Props extends UpgradeProps {
  part: number;
  show(part: number): void;
}

/** The last step: the PC starts its server and becomes the first counter of it. */
export function ConnectMainPc({ panel, view, part, show }: Props) {
  // No state has arrived on the first render, so both flags count as false and the way on from
  // pairing stays locked until a read says otherwise.
  const { isRunning = false, isPaired = false } =
    usePanel({
      read: readProgress,
      unavailable: "",
      unfinished: "",
      hears: [SHOP_SERVER_CHANGED, COUNTER_SETUP_CHANGED],
    }).state ?? {};
  const { isShared } = useAuth();
  const isBusy = panel.doing !== undefined;
  // Each lead condition names its own part, so at most one of the three is true at a time. With
  // part 1 and a paired PC, for example, just `toLastPart` is told to lead.
  const toPairing = useLead<HTMLButtonElement>(part === 0 && isRunning);
  const toLastPart = useLead<HTMLButtonElement>(part === 1 && isPaired);
  const toEnd = useLead<HTMLButtonElement>(part === 2 && isShared);
  // Parts 1 and 2 place this button and part 0 does not, so `show` never receives -1 from it.
  const back = (
    <Button disabled={isBusy} onClick={() => show(part - 1)}>
      ← Back
    </Button>
  );
  if (part === 0) {
    return (
      <>
        <p>Start the shop server below and make sure its status is running.</p>
        <ServerTls />
        <ShopServerSetup upgrade ownerUsername={view.owner ?? view.ownerUsername} />
        <Button ref={toPairing} variant="main" className="justify-self-end" disabled={isBusy} onClick={() => show(1)}>
          Next: pair this PC →
        </Button>
      </>
    );
  }
  if (part === 1) {
    return (
      <>
        <p>
          Connect to this PC's own server address, choose the counter “Main PC” and ask for approval. Then approve this
          PC's own code under “Counters waiting for approval” below. Extra counters are optional; add them at any time.
        </p>
        <CounterPairing />
        <ShopServerSetup upgrade ownerUsername={view.owner ?? view.ownerUsername} />
        <div className="flex flex-wrap items-center justify-between gap-3">
          {back}
          {!isPaired && (
            <p className="min-w-0 flex-1 text-muted">Once the code is approved, press “{CONNECT_THIS_PC}” to go on.</p>
          )}
          <Button ref={toLastPart} variant="main" disabled={isBusy || !isPaired} onClick={() => show(2)}>
            Next: verify connection →
          </Button>
        </div>
      </>
    );
  }
  // Every part other than 0 and 1 ends up here. The sign-out hint needs both a known owner and a
  // session that is not shared yet, and it goes away after signing in to the server.
  return (
    <>
      <p>
        After pairing, sign out and sign in with your new server administrator account. Return here to verify the
        connection and finish.
      </p>
      {view.owner && !isShared && (
        <p>
          Its username is <b className="break-all">{view.owner}</b>. To sign out, press “Close, continue later” and open
          the account menu at the bottom left.
        </p>
      )}
      <CounterConnection />
      <div className="flex justify-between gap-2">
        {back}
        <PanelButton
          panel={panel}
          action="finish"
          ref={toEnd}
          variant={isShared ? "main" : "secondary"}
          onClick={() => panel.act("finish", () => shopChannel().upgrade({ op: "finish" }))}
        >
          Verify this PC connection and finish
        </PanelButton>
      </div>
    </>
  );
}

/**
 * The server status has its own catch, so a failure there reads as "not running" and the pairing
 * answer still gets through. The second request has no catch, so its failure fails the whole read.
 */
async function readProgress() {
  const channel = shopChannel();
  const [server, { configured }] = await Promise.all([
    dataOf(channel.server({ op: "status" })).catch(() => undefined),
    dataOf(channel.status()),
  ]);
  // A server in any phase but "running" counts as stopped. With a failed server request and
  // `configured` true, the result is `isRunning` false and `isPaired` true.
  return { isRunning: server?.phase === "running", isPaired: configured };
}
