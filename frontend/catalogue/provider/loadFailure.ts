/** What a failed load says of its cause. */
export function loadFailure(cause: unknown): string {
  return (cause instanceof Error && cause.message) || "Unknown storage error";
}
