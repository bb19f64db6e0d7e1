import { Bonjour, type Service } from "bonjour-service";
import type { DiscoveredServer } from "../../shared/bridge/pairingOperations";
import { DISCOVERY_TYPE } from "../../shared/shopServer/operations";
import { comparisonCode } from "../shopServer/certificates/comparisonCode";
import { shownAuthority } from "./serverConnection";

const SEARCH_TIME = 1_500;

/** The shop servers that answer on this network, each with the code of the certificate that it really shows. */
export async function findServers(): Promise<DiscoveredServer[]> {
  const addresses = await announcedAddresses();
  const found = await Promise.all(
    addresses.map(async (url) => {
      const authority = await shownAuthority(url).catch(() => undefined);
      return authority ? [{ url, code: comparisonCode(authority) }] : [];
    }),
  );
  // One PC can be reached by several addresses: the first one will do.
  return [
    ...new Map(
      found
        .flat()
        .reverse()
        .map((server) => [server.code, server]),
    ).values(),
  ].reverse();
}

/** What PCs on the network say of themselves, which only suggests where to look. */
export async function announcedAddresses(): Promise<string[]> {
  const bonjour = new Bonjour(undefined, () => undefined);
  const services = await new Promise<Service[]>((resolve) => {
    const browser = bonjour.find({ type: DISCOVERY_TYPE });
    setTimeout(() => resolve(browser.services), SEARCH_TIME);
  });
  bonjour.destroy();
  const isIpv4 = (address: string) => address.includes(".");
  return services.flatMap(({ addresses = [], port }) =>
    addresses.filter(isIpv4).map((each) => `https://${each}:${port}`),
  );
}
