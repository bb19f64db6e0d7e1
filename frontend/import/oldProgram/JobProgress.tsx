interface Props {
  percent: number;
  message: string;
}

/** What an import is doing, and how far it is with it. */
export function JobProgress({ percent, message }: Props) {
  return (
    <div className="min-w-48 flex-1">
      <p role="status">{message || "Reading backup…"}</p>
      <progress aria-label="Progress of the import" max={100} value={percent} className="mt-1 w-full" />
    </div>
  );
}
