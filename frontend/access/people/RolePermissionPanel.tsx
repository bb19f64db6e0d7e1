import { useState } from "react";
import type { EditableRole } from "../../../shared/people/roles";
import { showFailure } from "../../core/showFailure";
import { Button, Card, Segments } from "../../kit";
import { PageAccess } from "./PageAccess";
import { ScreenFeatures } from "./ScreenFeatures";
import { resetRolePermissions, setRoleGrants, setRoleScreenActions, useRoleAccess } from "./useRoleAccess";

interface Props {
  role: EditableRole;
  note?: string;
}

const SECTIONS = [
  { value: "pages", text: "1. Page & tab access" },
  { value: "features", text: "2. Screen features" },
] as const;

/** The switches of one role. They show what is stored: each is stored as soon as it is pressed. */
export function RolePermissionPanel({ role, note }: Props) {
  const access = useRoleAccess(role);
  const [section, showSection] = useState<(typeof SECTIONS)[number]["value"]>("pages");
  const store = (change: Promise<void>) => {
    change.catch((failure) => showFailure(failure, "The permission could not be saved."));
  };

  return (
    <Card>
      {note && <p className="mb-3 rounded-lg bg-soft px-3 py-2 text-pretty">{note}</p>}
      <div className="mb-3 flex flex-wrap items-center justify-between gap-2">
        <Segments label="What to set" choices={SECTIONS} value={section} onChange={showSection} />
        <Button onClick={() => store(resetRolePermissions(role))}>Reset to defaults</Button>
      </div>
      {section === "pages" ? (
        <PageAccess
          pages={access.pages}
          onChange={(page, granted) => store(setRoleGrants(role, "pages", { [page]: granted }))}
        />
      ) : (
        <ScreenFeatures
          access={access}
          onChange={(map, name, granted) => store(setRoleGrants(role, map, { [name]: granted }))}
          onChangeAll={(screen, granted) => store(setRoleScreenActions(role, screen, granted))}
        />
      )}
    </Card>
  );
}
