// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { showToast } from "../../core/showToast";
import { openRealShop } from "../../core/testing/realShop";
import "../../core/testing/renderHook";
import type { PrintableOrder } from "../../printing";
import { WhatsAppReceiptButton } from "./WhatsAppReceiptButton";

/**
 * Hoisted because vi.mock runs ahead of the imports, and its factory needs this function by then.
 */
const send = vi.hoisted(() => vi.fn());
vi.mock("./send", () => ({ sendReceiptOnWhatsApp: send }));

/**
 * Only the fields that the button reads matter, hence the cast.
 */
const sale = (more = {}) => ({ id: "INV-7", items: [], ...more }) as unknown as PrintableOrder;

/**
 * Each call mounts a separate button in its own element. The box is looked up anew each time,
 * because it comes and goes with the state.
 */
async function show(button: ReactNode) {
  const page = document.body.appendChild(document.createElement("div"));
  await act(async () => createRoot(page).render(button));
  return {
    box: () => page.querySelector("input"),
    press: () => act(async () => page.querySelector("button")?.click()),
    key: (key: string) =>
      act(
        async () =>
          void page.querySelector("input")?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true })),
      ),
  };
}

test("a receipt goes to the customer's mobile, or to one that is asked for", async () => {
  await openRealShop({ pos_customers: [{ id: 5, name: "Bilal", phone: "0300-1234567" }] });
  const known = sale({ customerId: "5" });
  // The stored id is the number 5 and the sale's is the text "5": they must still match, and the
  // number goes out in its international form.
  await (await show(<WhatsAppReceiptButton order={known} />)).press();
  expect(send).toHaveBeenLastCalledWith(known, "923001234567");

  const said = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
  const outer = vi.fn();
  // Listens on the document in the capture phase, as a surrounding dialog might. The box listens
  // on the window, which comes earlier, and stops the keys it handles.
  document.addEventListener("keydown", outer, { capture: true });
  const landline = await show(<WhatsAppReceiptButton order={sale({ customerPhone: "042-35761234" })} />);
  await landline.press();
  expect(landline.box()?.value).toBe("042-35761234");
  expect(said).toHaveBeenCalledWith("Enter a mobile number like 0300 1234567");
  // Enter sends the same landline number again, which brings the second error; Escape then closes
  // the box.
  await landline.key("Enter");
  await landline.key("Escape");
  expect(landline.box()).toBeNull();
  // One send from the known customer, two errors from the landline, and no key that got through to
  // the document.
  expect([send.mock.calls.length, said.mock.calls.length, outer.mock.calls.length]).toEqual([1, 2, 0]);
  document.removeEventListener("keydown", outer, { capture: true });

  const walkIn = await show(<WhatsAppReceiptButton order={sale()} />);
  await walkIn.press();
  // With no number at all the box opens empty and without an error: the count is still 2.
  expect([walkIn.box()?.value, said.mock.calls.length]).toEqual(["", 2]);
});
