import { classes } from "../classes";

/** Why something did not work, in a line of its own; nothing while all is well. */
export function ErrorLine({ children, className }: { children: string; className?: string }) {
  return (
    children && (
      <p role="alert" className={classes("rounded-lg bg-bad-soft px-3 py-2 text-bad", className)}>
        {children}
      </p>
    )
  );
}
