import type { ReactNode } from "react";

/** A setting with its name at the left. */
export function SettingRow({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-2 gap-y-1">
      <span className="text-sm font-semibold">{label}</span>
      {children}
    </div>
  );
}
