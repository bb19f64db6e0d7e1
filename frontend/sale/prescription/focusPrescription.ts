/** Marks the panel that asks for the prescription. */
export const RX_PANEL = { "data-prescription": "" } as const;

/** Puts the cursor where the first name of the prescription is missing: a customer is its patient already. */
export function focusPrescription(): void {
  const fields = [...document.querySelectorAll<HTMLInputElement>("[data-prescription] input")];
  (fields.find(({ value }) => !value.trim()) ?? fields[0])?.focus();
}
