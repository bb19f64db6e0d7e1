/*
 * Checks the order of addresses for a PC with virtual, unconnected, internal and IPv6 adapters.
 */
import type { NetworkInterfaceInfo } from "node:os";
import { expect, test } from "vitest";
import { networkAddresses } from "./networkAddresses";

test("the address that the router has given comes before those of virtual machines", () => {
  const at = (address: string, family = "IPv4", internal = false) =>
    [{ address, family, internal }] as unknown as NetworkInterfaceInfo[];
  const found = networkAddresses({
    "VirtualBox Host-Only Network": at("192.168.56.1"),
    "vEthernet (WSL)": at("172.20.0.1"),
    Ethernet: at("169.254.3.4"),
    "Loopback Pseudo-Interface 1": at("127.0.0.1", "IPv4", true),
    "Wi-Fi": at("192.168.1.10"),
    "Wi-Fi 2": at("fe80::1", "IPv6"),
  });
  // The Wi-Fi address overtakes the rest; the three unlikely ones keep the order in which they
  // were found, because the sort is stable.
  expect(found).toEqual(["192.168.1.10", "192.168.56.1", "172.20.0.1", "169.254.3.4"]);
});
