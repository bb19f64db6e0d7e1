/*
 * Decides which shop panels are on screen from the counter bridge, the role of this PC and the
 * role of the signed-in user. The panels for a shop of several PCs are handed to `SinglePcUpgrade`
 * as children, while the note about a former counter stands before it.
 */
import { useAuth } from "../core/auth";
import { usePcRole } from "../core/usePcRole";
import { ServerTls } from "./certificate/ServerTls";
import { CounterConnection } from "./connection/CounterConnection";
import { CounterSession } from "./connection/CounterSession";
import { ShopServerGuide } from "./guide/ShopServerGuide";
import { FormerCounterNote } from "./lost/FormerCounterNote";
import { useFormerCounter } from "./lost/useFormerCounter";
import { CounterPairing } from "./pairing/CounterPairing";
import { ShopServerSetup } from "./setup/ShopServerSetup";
import { SinglePcUpgrade } from "./upgrade/SinglePcUpgrade";
import { ShopUsers } from "./users/ShopUsers";

/** What makes several PCs one shop. A single PC sees only the way there. */
export function ShopServerPanels() {
  const { user } = useAuth();
  if (!window.posCounter) return null;
  return (
    <>
      {user?.role === "admin" && <WayBackOfSinglePc />}
      {/* Whoever signs in next begins with panels of their own. */}
      <SinglePcUpgrade key={`${user?.id} ${user?.role}`}>
        <PanelsOfThisPc isAdministrator={user?.role === "admin"} />
      </SinglePcUpgrade>
    </>
  );
}

/** On a server PC its guide has this. */
function WayBackOfSinglePc() {
  // The role is undefined until it is known, and the note waits for it.
  const role = usePcRole();
  const former = useFormerCounter();
  return role === "single" && former ? <FormerCounterNote former={former} /> : null;
}

/**
 * An administrator on a counter gets pairing, connection and session. Another user on the server
 * PC gets the session and the shop users only. While the role is unknown nothing shows, so no
 * panel appears for a wrong role first.
 */
function PanelsOfThisPc({ isAdministrator }: { isAdministrator: boolean }) {
  const role = usePcRole();
  if (!role || role === "single") return null;
  const isServer = role === "server";
  return (
    <>
      {isAdministrator && isServer && <ShopServerGuide />}
      {isAdministrator && (
        <>
          <CounterPairing />
          <CounterConnection />
        </>
      )}
      <CounterSession />
      {isServer && <ShopUsers />}
      {isAdministrator && isServer && (
        <>
          <ServerTls />
          <ShopServerSetup />
        </>
      )}
    </>
  );
}
