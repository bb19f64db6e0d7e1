/*
 * Shows one screen at a time with a switch for each action a role may be given there. The chosen
 * screen decides which actions are listed and which of the role's maps holds them; the current
 * grants are then counted for the status line and the switch for all. The switches are disabled
 * until the page itself is open to the role, which is set elsewhere. Changes and the choice of
 * screen go up to the caller, and the new access comes back down as a prop.
 */
import {
  FEATURE_GROUPS,
  featureKey,
  type Grants,
  isOwnersAlone,
  isSettingsTab,
  PERMISSION_LABELS,
  type RoleAccess,
  SETTINGS_PAGES,
  SIDEBAR_PAGES,
} from "../../../shared/people/roles";
import { useAuth } from "../../core/auth";
import { SelectField, Switch } from "../../kit";
import { GrantSwitches, type Right } from "./GrantSwitches";

/**
 * The keys of RoleAccess that hold actions: POS Sales uses "pos", the other screens use
 * "features". Access to pages is read here but not changed.
 */
type FeatureMap = "pos" | "features";

interface Props {
  access: RoleAccess;
  /** Whose rights are shown. */
  screen: string;
  onChoose(screen: string): void;
  /**
   * The name is the key that the right is stored under, as actionsOf built it, not the label on
   * the switch.
   */
  onChange(map: FeatureMap, name: string, granted: boolean): void;
  onChangeAll(screen: string, granted: boolean): void;
}

/** The screens behind the settings, by the name that their rights are stored under. */
const SETTINGS_SCREENS = [
  { name: "Settings", label: "Settings tabs" },
  ...SETTINGS_PAGES.filter(({ name }) => !isSettingsTab(name)),
];

/** What a role may do on each screen. */
export function ScreenFeatures({ access, screen, onChoose, onChange, onChangeAll }: Props) {
  const { isShared } = useAuth();
  const { map, actions } = actionsOf(screen, isShared);
  // Sidebar names are their own titles. A settings screen may be called something else: "Settings"
  // is headed "Settings tabs".
  const title = SETTINGS_SCREENS.find(({ name }) => name === screen)?.label ?? screen;
  const grants: Grants = access[map];
  // A page missing from the map counts as closed, just as one stored as false.
  const isOpen = access.pages[screen] === true;
  // Counts the listed actions alone. With four listed and three granted, hasAll is false and the
  // switch for all stands off, though some actions are allowed.
  const granted = actions.filter(({ name }) => grants[name] === true).length;
  // Also true for a screen without actions, as 0 equals 0. This does no harm: the switch is then
  // left out, and accessStatus tests for zero first.
  const hasAll = granted === actions.length;

  return (
    <div className="grid gap-3">
      <div className="grid grid-cols-2 items-end gap-3">
        <SelectField label="Choose a screen" value={screen} onChange={onChoose}>
          <optgroup label="Sidebar pages">
            {SIDEBAR_PAGES.map((name) => (
              <option key={name}>{name}</option>
            ))}
          </optgroup>
          <optgroup label="Settings tabs">
            {SETTINGS_SCREENS.map(({ name, label }) => (
              <option key={name} value={name}>
                {label}
              </option>
            ))}
          </optgroup>
        </SelectField>
      </div>
      <section className="form-section">
        <header className="flex flex-wrap items-center gap-x-6 gap-y-2 rounded-lg bg-soft px-3 py-2">
          <div className="min-w-0 flex-1">
            <h3 className="font-strong">{title}</h3>
            <p role="status" className="text-sm text-muted">
              {accessStatus(isOpen, granted, hasAll)}
            </p>
          </div>
          {actions.length > 0 && (
            <Switch
              label="Allow all actions"
              checked={hasAll}
              disabled={!isOpen}
              onChange={(all) => onChangeAll(screen, all)}
            />
          )}
        </header>
        {actions.length > 0 ? (
          <>
            <p className="text-muted text-pretty">
              Turn ON to allow every action; turn OFF for view only. Use the individual switches to allow selected
              actions. Access itself stays in the first tab. Changes save automatically.
            </p>
            <GrantSwitches
              rights={actions}
              grants={grants}
              disabled={!isOpen}
              onChange={(name, allowed) => onChange(map, name, allowed)}
            />
          </>
        ) : (
          <p className="text-muted">This screen has viewing and filtering only.</p>
        )}
        {screen === "Products" && isShared && (
          <p className="text-muted">
            Only the shop administrator adds, changes and removes products, on the server PC.
          </p>
        )}
        {screen === "Backup" && (
          <p className="text-muted">
            Restoring backups remains Administrator-only because it replaces users and permissions.
          </p>
        )}
      </section>
    </div>
  );
}

interface ScreenActions {
  /** Where the role's rights to these actions stand. */
  map: FeatureMap;
  /**
   * Empty where the screen offers nothing beyond viewing and filtering.
   */
  actions: readonly Right[];
}

/**
 * Finds the rights to list for a screen. A shared shop drops those that its cashiers cannot be
 * given, so the count and the switches leave them out as well.
 */
function actionsOf(screen: string, isShared: boolean): ScreenActions {
  if (screen === "POS Sales") {
    // A shop server takes goods back by their bill alone.
    const actions = PERMISSION_LABELS.filter(({ name }) => !(isShared && name === "canReturnWithoutReceipt"));
    return { map: "pos", actions };
  }
  // A screen without a group is not an error; it yields an empty list and the text about viewing
  // only.
  const group = FEATURE_GROUPS.find(({ page }) => page === screen);
  const actions = (group?.actions ?? [])
    .filter(({ action }) => !(isShared && isOwnersAlone(screen, action)))
    .map(({ action, description }) => ({ name: featureKey(screen, action), label: description }));
  return { map: "features", actions };
}

/**
 * The order of the tests matters. A closed page comes first, whatever is granted on it; zero comes
 * before hasAll, so a screen without actions reads as view only.
 */
function accessStatus(isOpen: boolean, granted: number, hasAll: boolean): string {
  if (!isOpen) return "Enable it in Page & tab access first.";
  if (granted === 0) return "View only: viewing, search and filters are allowed.";
  return hasAll ? "All screen actions are allowed." : "Some actions are allowed. Adjust them below.";
}
