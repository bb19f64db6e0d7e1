import { hostname } from "node:os";
import { Bonjour } from "bonjour-service";
import { DISCOVERY_TYPE } from "../../../shared/shopServer/operations";
import type { Log } from "../../log";
import { networkAddresses } from "../networkAddresses";

const LOOK_PAUSE = 10_000;

/**
 * Tells the shop's network where the counters' door is, and again when this PC has got another address. Answers what ends
 * that. Counters only look there: whom they trust is another matter.
 */
export function announceDoor(port: number, log: Log): () => void {
  let addresses = "";
  let bonjour: Bonjour | undefined;
  const announce = () => {
    const present = networkAddresses().join();
    if (present === addresses) return;
    addresses = present;
    bonjour?.destroy();
    bonjour = new Bonjour(undefined, (error: unknown) => log.error("The door could not be announced.", error));
    bonjour.publish({ name: `${hostname()} ${port}`, type: DISCOVERY_TYPE, port, probe: false, disableIPv6: true });
  };
  announce();
  const looking = setInterval(announce, LOOK_PAUSE);
  return () => {
    clearInterval(looking);
    bonjour?.unpublishAll(() => bonjour?.destroy());
  };
}
