// @vitest-environment jsdom
import { act, useState } from "react";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import { openScreen } from "../../core/testing/openScreen";
import { BusinessPhoneInput } from "./BusinessPhoneInput";
import { PhoneField } from "./PhoneField";

/**
 * Starts with bare digits, as `PhoneField` holds them; the hyphen that the test reads comes from
 * `formatPhone`.
 */
function Form() {
  const [phone, setPhone] = useState("03001234567");
  return <PhoneField label="Phone" value={phone} onChange={setPhone} />;
}

test("a digit in the middle of a phone number can be corrected", async () => {
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  onTestFinished(async () => {
    await act(async () => root.unmount());
    page.remove();
  });
  await act(async () => root.render(<Form />));
  const field = page.querySelector("input") as HTMLInputElement;
  const write = (text: string, cursor: number) =>
    act(async () => {
      // React remembers what is set through the element's own `value` and drops an `input` event
      // that brings nothing new. The prototype's setter goes round that memory, so `onChange`
      // runs.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, text);
      // Must come before the event: `PhoneField` counts the digits before the cursor while it
      // handles the change.
      field.setSelectionRange(cursor, cursor);
      field.dispatchEvent(new Event("input", { bubbles: true }));
    });

  expect(field.value).toBe("0300-1234567");
  // One digit is gone, and 7 stand before the cursor. In "030-0123567" the seventh ends at place
  // 8; once a 9 is put in, the eighth ends at place 9 of "0300-1239567".
  await write("0300-123567", 8);
  expect([field.value, field.selectionStart]).toEqual(["030-0123567", 8]);
  await write("030-01239567", 9);
  expect([field.value, field.selectionStart]).toEqual(["0300-1239567", 9]);
  await write("۰۳۲۱۱۲۳۴۵۶۷", 11);
  expect(field.value).toBe("0321-1234567");
  await write("+92 300 7654321", 15);
  expect(field.value).toBe("0300-7654321");
});

test("the country of the shop's number is chosen by keyboard", async () => {
  const { press, key, find, until } = await openScreen(<BusinessPhoneInput value="" onChange={() => undefined} />);
  await press("Phone country and calling code: Pakistan +92");
  await key("ArrowDown");
  await key("ArrowDown");
  await key("Enter");
  await until(() => find("button", "Phone country and calling code: Albania +355"));
});
