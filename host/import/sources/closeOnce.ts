/** Closes at most once, and by itself as soon as the reading is cancelled. */
export function closeOnce(close: () => Promise<void>, signal?: AbortSignal): () => Promise<void> {
  let closing: Promise<void> | undefined;
  const closeNow = () => {
    signal?.removeEventListener("abort", onCancel);
    closing ??= close();
    return closing;
  };
  // Whoever cancelled closes too, and hears then of a failure.
  const onCancel = () => void closeNow().catch(() => undefined);
  signal?.addEventListener("abort", onCancel);
  return closeNow;
}
