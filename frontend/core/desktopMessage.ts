/** What to show for a failed call of the host: its sentence, or the caller's own where the failure was a fault. */
export function desktopMessage(error: unknown, fallback: string): string {
  return (error instanceof Error && error.message) || fallback;
}
