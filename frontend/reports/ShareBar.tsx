/** A part of a whole, in percent, as a bar. What lies outside of the whole is shown as its end. */
export function ShareBar({ percent }: { percent: number }) {
  return (
    <span className="share-bar block" aria-hidden>
      <span style={{ width: `${Math.max(0, Math.min(percent, 100))}%` }} />
    </span>
  );
}
