/*
 * Draws the switches for the pages and settings tabs of one role, in two titled groups. It keeps
 * no state: the grants come in from the caller, and a pressed switch reports its name and new
 * value back through onChange. Both groups read the same grants map, so names must be distinct
 * across sidebar and settings.
 */
import { type Grants, SETTINGS_PAGES, SIDEBAR_PAGES } from "../../../shared/people/roles";
import { GrantSwitches, type Right } from "./GrantSwitches";

interface Props {
  pages: Grants;
  onChange(page: string, granted: boolean): void;
}

/**
 * Built once, when the module loads. Sidebar pages are bare names, so the name doubles as the
 * label.
 */
const GROUPS: { title: string; hint: string; rights: readonly Right[] }[] = [
  {
    title: "Sidebar pages",
    hint: "In the same order as the sidebar. Stock Movement opens from Inventory.",
    rights: SIDEBAR_PAGES.map((name) => ({ name, label: name })),
  },
  {
    title: "Settings tabs",
    hint: "Turning on any one adds Settings to the sidebar, showing only the allowed tabs. User Management, Roles & Permissions and Day Close Reports are Administrator-only.",
    rights: SETTINGS_PAGES,
  },
];

/** Which pages and settings tabs a role opens. */
export function PageAccess({ pages, onChange }: Props) {
  return (
    <div className="grid gap-3">
      <p className="text-muted">Choose what this role can open. Changes save automatically.</p>
      {GROUPS.map((group) => (
        <section key={group.title} className="form-section">
          <header>
            <h3 className="font-strong">{group.title}</h3>
            <p className="text-sm text-muted">{group.hint}</p>
          </header>
          <GrantSwitches rights={group.rights} grants={pages} onChange={onChange} />
        </section>
      ))}
    </div>
  );
}
