/** What to show for something that failed: the sentence of whoever refused it, else `otherwise`. A fault is noted whole. */
export function desktopMessage(error: unknown, otherwise: string): string {
  // The host's refusals come over the bridge as plain errors. Faults of the page have names of their own.
  const isRefusal = error instanceof Error && ["Refusal", "Error"].includes(error.name);
  if (isRefusal && error.message) return error.message;
  console.error(otherwise, error);
  return otherwise;
}
