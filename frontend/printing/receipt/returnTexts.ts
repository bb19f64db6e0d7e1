/** The mark that cancelling several bills together leaves at the end of each reason. */
const BATCH_MARK = /\s+\[Batch-[0-9a-f-]{36}\]$/i;
const RETURN_ID = /^RTN-\d+-([a-z0-9]+)$/i;

/** A return's number for people: its id without the time in it. Other ids stay as they are. */
export function returnNumber(id: string): string {
  const [, unique] = RETURN_ID.exec(id) ?? [];
  return unique ? `RTN-${unique.toUpperCase()}` : id;
}

export function returnReasonText(reason: string | null | undefined): string {
  return (reason ?? "").replace(BATCH_MARK, "");
}
