/*
 * Shows one role's rights and stores each change through the changeRoleRights event. The role's
 * current access comes from useRoleAccess and goes down to a shared editor, which sends back small
 * partial maps of what was switched. Cashiers of a shared shop take a separate path through the
 * shop server, with revisions; other roles are stored by performEvent without one.
 */
import { useState } from "react";
import { changeRoleRights } from "../../../shared/events/roleRights";
import {
  COUNTER_PAGES,
  defaultAccess,
  type EditableRole,
  type Grants,
  type RoleAccess,
} from "../../../shared/people/roles";
import { useAuth } from "../../core/auth";
import { useShop } from "../../core/shopServer/useShop";
import { showFailure } from "../../core/showFailure";
import { performEvent } from "../../core/store/performEvent";
import { Button, Card, PausedFields, Segments } from "../../kit";
import { PageAccess } from "./PageAccess";
import { ScreenFeatures } from "./ScreenFeatures";
import { screenRights, useRoleAccess } from "./useRoleAccess";

interface Props {
  role: EditableRole;
  note?: string;
}

/**
 * Holds just the maps and names being changed: allowing one page gives { pages: { Backup: true }
 * }.
 */
type Rights = Partial<Record<keyof RoleAccess, Grants>>;

/** The switches of one role. They show what is stored: each is stored as soon as it is pressed. */
export function RolePermissionPanel({ role, note }: Props) {
  const { isShared } = useAuth();
  const access = useRoleAccess(role);
  // Both hooks stand above this return, so their order stays the same. The shop's branch is a
  // component of its own because it needs useShop, which the other roles do without.
  if (isShared && role === "cashier") return <ShopCashierRights access={access} />;

  const change = (rights: Rights, isReset?: boolean) => {
    performEvent(changeRoleRights, { role, rights, isReset, revision: null }).catch((failure) =>
      showFailure(failure, "The permission could not be saved."),
    );
  };
  // A reset sends the role's whole default maps together with the isReset flag, not a single
  // switch.
  const reset = () => change(defaultAccess(role), true);
  return <RightsEditor access={access} note={note} onChange={(rights) => change(rights)} onReset={reset} />;
}

/** The cashiers of all counters have the same rights, which the shop server keeps. */
function ShopCashierRights({ access }: { access: RoleAccess }) {
  const { panel, blocked, perform, cashierPolicy, shopSettings } = useShop("permissions");
  // Target of a reset, and the POS rights shown while there is no cashierPolicy.
  const usual = defaultAccess("cashier");

  const change = async (rights: Rights, isReset?: boolean) => {
    // POS rights and the other two maps carry separate revisions, so one change must not mix them:
    // { pos } goes with the revision of cashierPolicy, { pages, features } with that of
    // shopSettings. Null is sent where there is none.
    const revision = (rights.pos ? cashierPolicy : shopSettings)?.revision ?? null;
    const otherwise = rights.pos ? "Cashier permissions could not save." : "Shop settings could not save.";
    await perform(changeRoleRights, { role: "cashier", rights, isReset, revision }).catch((failure) =>
      showFailure(failure, otherwise),
    );
  };
  return (
    <>
      {panel}
      <PausedFields disabled={blocked}>
        <RightsEditor
          access={cashierPolicy ? access : { ...access, pos: usual.pos }}
          note="Cashier permissions save online for the whole shop and apply on every counter."
          onChange={(rights) => change(rights)}
          onReset={async () => {
            // Two calls, because the maps belong to different revisions. Pages go back to
            // COUNTER_PAGES here, not to the pages in the usual defaults.
            await change({ pos: usual.pos }, true);
            await change({ pages: COUNTER_PAGES, features: usual.features }, true);
          }}
        />
      </PausedFields>
    </>
  );
}

const SECTIONS = [
  { value: "pages", text: "1. Page & tab access" },
  { value: "features", text: "2. Screen features" },
] as const;

interface EditorProps {
  access: RoleAccess;
  note: string | undefined;
  onChange(rights: Rights): void;
  onReset(): void;
}

function RightsEditor({ access, note, onChange, onReset }: EditorProps) {
  // Kept here and not in ScreenFeatures, which is unmounted while the first section shows; the
  // chosen screen is therefore still chosen on return.
  const [screen, chooseScreen] = useState("POS Sales");
  const [section, showSection] = useState<(typeof SECTIONS)[number]["value"]>("pages");
  return (
    <Card>
      {note && <p className="mb-3 rounded-lg bg-soft px-3 py-2 text-pretty">{note}</p>}
      <div className="mb-3 flex flex-wrap items-center justify-between gap-2">
        <Segments label="What to set" choices={SECTIONS} value={section} onChange={showSection} />
        <Button onClick={onReset}>Reset to defaults</Button>
      </div>
      {section === "pages" ? (
        <PageAccess pages={access.pages} onChange={(page, granted) => onChange({ pages: { [page]: granted } })} />
      ) : (
        <ScreenFeatures
          access={access}
          screen={screen}
          onChoose={chooseScreen}
          onChange={(map, name, granted) => onChange({ [map]: { [name]: granted } })}
          onChangeAll={(screen, granted) => onChange(screenRights(screen, granted))}
        />
      )}
    </Card>
  );
}
