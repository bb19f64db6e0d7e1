import type { LucideIcon } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { classes } from "../classes";
import { statCardCls, statTone, type Tone } from "./statTone";

interface TileProps {
  Icon: LucideIcon;
  tone: Tone;
  size?: "md" | "sm";
  /** A light wash in place of the full colour. */
  pastel?: boolean;
  /** For a coloured background. */
  onAccent?: boolean;
  /** Grey. */
  soft?: boolean;
}

export function IconTile({ Icon, tone, size = "md", pastel, onAccent, soft }: TileProps) {
  const look =
    (pastel && `tone tone-${tone} tone-pastel`) ||
    (onAccent && "tile-on-accent") ||
    (soft && "tile-soft") ||
    statTone[tone].tile;
  return (
    <span className={classes("icon-tile", size === "sm" && "icon-tile-sm", look)}>
      <Icon aria-hidden />
    </span>
  );
}

interface ContentProps {
  Icon: LucideIcon;
  tone: Tone;
  label: string;
  value: ReactNode;
  /** A third, small line. */
  sub?: ReactNode;
}

/** A figure with its picture and label, for a `StatCard` or a `FilterSummaryCard`. */
export function StatCardContent({ Icon, tone, label, value, sub }: ContentProps) {
  return (
    <div className="flex items-center gap-2.5">
      <IconTile Icon={Icon} tone={tone} />
      <div className="min-w-0 flex-1 wrap-anywhere">
        <div className={classes("text-2xl font-heavy tracking-tight", statTone[tone].value)}>{value}</div>
        <div className="stat-label">{label}</div>
        {sub && <div className="stat-sub">{sub}</div>}
      </div>
      <Icon size={64} className={classes("stat-backdrop", statTone[tone].icon)} aria-hidden />
    </div>
  );
}

/** A summary figure on a card of its own. */
export function StatCard({
  Icon,
  tone,
  label,
  value,
  sub,
  className,
  ...box
}: ContentProps & Omit<ComponentProps<"div">, keyof ContentProps>) {
  return (
    <div {...box} className={classes(statCardCls(tone), className)}>
      <StatCardContent Icon={Icon} tone={tone} label={label} value={value} sub={sub} />
    </div>
  );
}
