// @vitest-environment jsdom
import { expect, test } from "vitest";
import { StandInStore } from "../../core/testing/standInStore";
import { fbrReceiptHtml } from "./fbrReceiptHtml";

/**
 * An accepted report; the rows below change one or two of its fields to reach the other answers.
 */
const sent = { id: "INV-1", status: "sent", verified: true, fbrInvoiceNumber: "7000007", sellerNTN: "12<3" };

// The refused sale prints although reporting is off, because its entry is in the queue. INV-0
// stands first and lacks a register number, so picking by position instead of by id would change
// the text.
test.each([
  ["a shop that reports nothing", false, [], undefined],
  ["a sale that is not reported yet", true, [], "FBR: Pending"],
  ["a refused sale", false, [{ ...sent, status: "failed", environment: "sandbox" }], "FBR: Rejected (Sandbox test)"],
  ["an unclear answer", true, [{ ...sent, status: "unknown" }], "FBR: Outcome needs review"],
  ["a number that nobody verified", true, [{ ...sent, verified: false }], "FBR: Legacy record - verification required"],
  [
    "a reported sale",
    true,
    [
      { ...sent, id: "INV-0" },
      { ...sent, posRegistrationNumber: "55" },
    ],
    "FBR Invoice No: 7000007NTN: 12<3 · POS Reg: 55",
  ],
  ["a digital invoice", true, [{ ...sent, protocol: "di" }], "FBR Invoice No: 7000007NTN: 12<3"],
])("the tax authority's words for %s", async (_, enabled, queue, text) => {
  // The store comes first, since the settings and the queue are read from it.
  await new StandInStore({ pos_fbr_settings: { enabled }, pos_fbr_queue: queue }).open();
  const html = await fbrReceiptHtml("INV-1");
  const block = document.createElement("div");
  block.innerHTML = html ?? "";
  // Text of neighbouring blocks joins without a space, hence "7000007NTN:".
  expect(block.textContent || undefined).toBe(text);
  // Only an accepted number gets a QR picture.
  expect(block.querySelectorAll('img[src^="data:image/png;base64,"][width="96"]')).toHaveLength(
    text?.includes("No:") ? 1 : 0,
  );
});
