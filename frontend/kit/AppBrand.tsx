import logo from "../brand-logo.svg?inline";
import { APP_NAME } from "../core/look/appName";
import { classes } from "./classes";

/** The mark of the application. It decorates: its name stands beside it. */
export function BrandLogo({ size = 32, className }: { size?: number; className?: string }) {
  return (
    <img
      src={logo}
      alt=""
      width={size}
      height={size}
      className={classes("flex-none rounded-[22%] ring-1 ring-white/25", className)}
    />
  );
}

/** The mark and the name in one line. */
export function AppBrand({ compact = false }: { compact?: boolean }) {
  return (
    <span data-app-title className="flex flex-none items-center gap-2.5 whitespace-nowrap select-none">
      <BrandLogo size={compact ? 22 : 32} />
      <span className={classes("font-strong tracking-tight", !compact && "text-lg")}>{APP_NAME}</span>
    </span>
  );
}
