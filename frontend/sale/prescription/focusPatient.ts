/** Marks the panel that asks for the prescription. */
export const RX_PANEL = { "data-prescription": "" } as const;

/** Puts the cursor where the patient's name is missing. */
export function focusPatient(): void {
  document.querySelector<HTMLInputElement>("[data-prescription] input")?.focus();
}
