/*
 * Shows the wholesale choice as a checkbox with a short note, and leaves keeping it to the caller.
 */
import { useAuth } from "../../core/auth";
import { Checkbox, classes } from "../../kit";

interface Props {
  wholesale: boolean;
  setWholesale(wholesale: boolean): void;
}

/** Puts the whole sale on the wholesale prices. */
export function WholesaleToggle({ wholesale, setWholesale }: Props) {
  const { canWholesale } = useAuth().posPermissions;
  // Without the permission the box is disabled but still shows whether wholesale rates are on.
  return (
    <div className={classes("flex items-center gap-2 rounded-lg px-2.5 py-1.5", wholesale && "bg-soft")}>
      <div className="flex-1">
        <Checkbox label="Wholesale rates" checked={wholesale} onChange={setWholesale} disabled={!canWholesale} />
      </div>
      <span className="text-sm text-muted">{wholesale ? "on for this sale" : "shopkeeper / bulk"}</span>
    </div>
  );
}
