import type { DiscoveredServer } from "../../shared/bridge/pairingOperations";
import { isLater } from "../../shared/shopServer/restoredShop";
import type { HostContext } from "../context";
import { copiedShop } from "../database/place";
import { counterOf } from "./counter";
import { findServers } from "./findServers";
import { type ProvenServer, serverOfShop } from "./provenAuthority";

/** The id of the shop whose records are here. */
export function shopHere({ database }: Pick<HostContext, "database">): string | undefined {
  const { counterWork } = database.queries;
  return copiedShop(counterWork) ?? counterWork.note("state")?.shop;
}

/** The servers on this network with which this PC can go on: they have its shop, and not as it was before. */
export async function serversToGoOnWith(context: HostContext): Promise<DiscoveredServer[]> {
  const servers = await findServers();
  const shop = shopHere(context);
  const found = await Promise.all(servers.map(({ url }) => serverOfShop(url, shop).catch(() => undefined)));
  const canGoOn = found.map((there) => there !== undefined && canGoOnWith(context, there));
  return servers.filter((_server, index) => canGoOn[index]);
}

/**
 * Whether a server that has this PC's shop is one to go on with. Nobody goes back to the shop as it was before; and a PC that
 * keeps the shop itself leaves it only for one that was brought back since.
 */
export function canGoOnWith(context: HostContext, { authority, restored }: ProvenServer): boolean {
  const { pairing, link, state } = counterOf(context);
  if (restored === undefined) return !pairing.kept.left?.includes(authority);
  return link.isOwnServer ? isLater(restored, state?.restored) : !isLater(state?.restored, restored);
}
