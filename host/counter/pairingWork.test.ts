/*
 * Checks that typed server addresses become bare https origins, with port 8443 where none was
 * typed.
 */
import { expect, test } from "vitest";
import { checkedAddress } from "./pairingWork";

test.each([
  [" 192.168.1.10 ", "https://192.168.1.10:8443"],
  ["https://192.168.1.10/", "https://192.168.1.10:8443"],
  ["https://[fe80::1]", "https://[fe80::1]:8443"],
  ["shop-pc:9000", "https://shop-pc:9000"],
  // The port that every browser leaves out was typed here.
  ["https://shop-pc:443/", "https://shop-pc"],
])("%s is the server at %s", (typed, address) => expect(checkedAddress(typed)).toBe(address));

// The empty text and the bare scheme already fail to parse as a URL; the http address parses and
// is refused for its protocol.
test.each(["", "http://192.168.1.10", "https://"])("%j is no server's address", (typed) => {
  expect(() => checkedAddress(typed)).toThrow("Enter the address that the server PC shows");
});
