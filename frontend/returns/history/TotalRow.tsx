import { classes } from "../../kit";

/** One of the sums under the lines of a bill. */
export function TotalRow({ label, value, look }: { label: string; value: string; look?: string }) {
  return (
    <div className={classes("flex justify-between gap-6", look)}>
      <span>{label}</span>
      <span>{value}</span>
    </div>
  );
}
