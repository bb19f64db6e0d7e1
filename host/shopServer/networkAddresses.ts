import { networkInterfaces } from "node:os";

/** Adapters that virtual machines and tunnels make for themselves, and addresses that no router has given. */
const UNLIKELY = /virtual|vmware|vethernet|docker|^(?:veth|br-|virbr|tun|tap|wg)|bluetooth/i;
const GIVEN_BY_NOBODY = "169.254.";

/** This PC's addresses on the network, the likeliest first. */
export function networkAddresses(interfaces = networkInterfaces()): string[] {
  const found = Object.entries(interfaces).flatMap(([name, addresses = []]) =>
    addresses
      .filter(({ internal, family }) => !internal && family === "IPv4")
      .map(({ address }) => ({ address, isUnlikely: UNLIKELY.test(name) || address.startsWith(GIVEN_BY_NOBODY) })),
  );
  return found.sort((one, other) => Number(one.isUnlikely) - Number(other.isUnlikely)).map(({ address }) => address);
}

export const isThisPc = (address: string): boolean =>
  Object.values(networkInterfaces()).some((addresses = []) => addresses.some((each) => each.address === address));
