/*
 * Draws a panel of fixed text: the logo and the name on top, the features in the middle and a note
 * on local data at the bottom. It keeps no state and asks for nothing; the caller hands in the
 * logo, and the features come from a constant list.
 */
import { ChartColumn, HardDrive, type LucideIcon, Package, ScanBarcode, Users, WifiOff } from "lucide-react";
import type { ReactNode } from "react";
import { APP_NAME } from "../../core/look/appName";

/**
 * Drawn in this order. The title is also the React key of its list item, so two entries must not
 * share one. The icon is kept as a component and not as an element, so that the list below sets
 * its size.
 */
const FEATURES: readonly { icon: LucideIcon; title: string; line: string }[] = [
  { icon: Users, title: "Access for every role", line: "Admin, manager, cashier and custom permissions." },
  { icon: ScanBarcode, title: "A smoother checkout", line: "Barcode scanning and split payments at the counter." },
  { icon: Package, title: "Keep stock in view", line: "Track inventory and see low-stock alerts." },
  { icon: ChartColumn, title: "Know your numbers", line: "Review sales, profit and inventory reports." },
  { icon: HardDrive, title: "Backups on your terms", line: "Local backups, schedules and optional Google Drive." },
];

/** What the application is for, beside the sign-in on a wide window. */
export function HeroPanel({ logo }: { logo: ReactNode }) {
  // Hidden until Tailwind's lg breakpoint, so on a narrower window it takes no room and screen
  // readers pass over it too; LoginScreen has a small logo and name for that case.
  return (
    <aside
      aria-label={`About ${APP_NAME}`}
      className="hidden w-[54%] flex-none flex-col justify-between gap-6 bg-(image:--theme-gradient) px-12 py-6 text-white lg:flex"
    >
      <div className="flex items-center gap-3">
        {logo}
        <div>
          <p className="text-lg font-strong">{APP_NAME}</p>
          <p>Your retail workspace</p>
        </div>
      </div>
      <div className="grid max-w-lg gap-6">
        <div className="grid gap-3">
          <h2 className="text-[2.5rem] leading-tight font-heavy tracking-tight">
            Your store.
            <br />
            One workspace.
          </h2>
          <p className="text-lg">Sales, stock and reports in one place, built for your everyday retail work.</p>
        </div>
        <ul className="grid gap-3.5">
          {FEATURES.map(({ icon: Icon, title, line }) => (
            <li key={title} className="flex items-center gap-3">
              <span className="grid size-9 flex-none place-items-center rounded-lg bg-white/15">
                <Icon size={18} aria-hidden />
              </span>
              <div>
                <p className="font-strong">{title}</p>
                <p>{line}</p>
              </div>
            </li>
          ))}
        </ul>
      </div>
      <div className="flex items-center gap-3">
        <WifiOff size={18} className="flex-none" aria-hidden />
        <div>
          <p className="font-strong">Local data. Offline sales.</p>
          <p>Desktop shop data stays on this PC. Online services may need the internet.</p>
        </div>
      </div>
    </aside>
  );
}
