/*
 * Shows the records of a source as cards, one per group, and turns a tick on a card into a new
 * selection. The selection is owned by the parent: `GroupCard` reports its ids to `toggle`, which
 * lets `changeImportSelection` work out what else must follow and hands the resulting list up
 * through `onChange`. Only the notice about those extra changes is kept here as state.
 */
import { useState } from "react";
import { HINTS } from "../../../shared/import/entityWords";
import type { ImportPreview, SentMapping } from "../../../shared/import/importProtocol";
import { grouped } from "../../../shared/money/grouped";
import { Card, Checkbox, classes } from "../../kit";
import {
  type ChoiceGroup,
  changeImportSelection,
  choicesIn,
  groupsOf,
  isUsable,
  MANUAL_PROFILE,
  namesOf,
  type SourceChoice,
  sampleNames,
} from "./importChoices";
import { SourceTables } from "./SourceTables";

interface Props {
  preview: ImportPreview;
  mappings: readonly SentMapping[];
  selected: readonly string[];
  busy: boolean;
  /**
   * Receives the whole new selection, not just the ids that changed.
   */
  onChange(selected: string[]): void;
}

/** Everything that a source holds, to be ticked by kind. */
export function ImportSourcePreview({ preview, mappings, selected, busy, onChange }: Props) {
  const [notice, setNotice] = useState("");
  // Worked out anew on each render, so a changed mapping shows up in the cards at once.
  const choices = choicesIn(preview, mappings);

  const toggle = (ids: readonly string[], checked: boolean) => {
    // Blocked choices are left out before the selection is worked out, so they are not on offer as
    // something to tick along.
    const usable = choices.filter(({ blockedReason }) => !blockedReason);
    const change = changeImportSelection(usable, selected, ids, checked);
    onChange(change.selected);
    const why = checked ? "Also ticked, because they are needed" : "Also unticked, because they need it";
    // Ticking sales that need customers would read "Also ticked, because they are needed:
    // Customers." When nothing else changed, the text is emptied, which removes the former notice
    // and hides its paragraph.
    setNotice(change.also.length > 0 ? `${why}: ${namesOf(change.also, choices)}.` : "");
  };
  return (
    <Card
      title="2. Choose what to import"
      subtitle="Only ticked records are imported. Everything usable is ticked already. A copy of your current data is saved automatically."
    >
      <p role="status" className="mb-2.5 rounded-lg bg-soft px-3 py-2 empty:hidden">
        {notice}
      </p>
      {choices.length === 0 && preview.profile === MANUAL_PROFILE && (
        <p>This backup comes from a program that is not known here. Say below what its tables hold.</p>
      )}
      <div className="grid items-start gap-2.5 sm:grid-cols-2 lg:grid-cols-3">
        {groupsOf(choices, preview.profile).map((group) => (
          <GroupCard
            key={group.key}
            group={group}
            choices={choices}
            selected={selected}
            busy={busy}
            onToggle={toggle}
          />
        ))}
      </div>
      <SourceTables preview={preview} mappings={mappings} />
    </Card>
  );
}

interface GroupProps extends Pick<Props, "selected" | "busy"> {
  group: ChoiceGroup;
  choices: readonly SourceChoice[];
  onToggle(ids: readonly string[], checked: boolean): void;
}

/**
 * One checkbox stands for all usable members of the group. With two of three ticked it shows as
 * unticked, and the next click sends all three ids as checked.
 */
function GroupCard({ group, choices, selected, busy, onToggle }: GroupProps) {
  const members = group.choices;
  const usable = members.filter(isUsable).map(({ id }) => id);
  // `every` is true for an empty list, so without the length check a group with nothing usable
  // would look ticked.
  const isTicked = usable.length > 0 && usable.every((id) => selected.includes(id));
  // Blocked members count too: tables of 120 and 30 rows show as 150 records from 2 old tables,
  // even if one of them is blocked.
  const rows = members.reduce((sum, member) => sum + member.rows, 0);
  // Needs met inside the same card are dropped, since its members are ticked together.
  const needs = members.flatMap((member) => member.needs).filter((id) => !members.some((member) => member.id === id));
  // The first member speaks for the whole group; an empty group has no hint.
  const hint = members[0] && HINTS[members[0].entity];
  // Members without a reason add nothing, and the set shows a reason shared by several tables
  // once.
  const reasons = new Set(members.flatMap(({ blockedReason }) => blockedReason ?? []));
  const tables = members.length > 1 ? ` from ${members.length} old tables` : "";

  return (
    <div className={classes("min-w-0 rounded-xl border border-line p-2.5", isTicked && "bg-soft")}>
      <Checkbox
        label={group.title}
        checked={isTicked}
        disabled={busy || usable.length === 0}
        onChange={(checked) => onToggle(usable, checked)}
      />
      <div className="mt-1 ml-6 grid gap-0.5 text-sm text-muted">
        <p>{`${grouped(rows)} records${tables}`}</p>
        {hint && <p>{hint}</p>}
        {needs.length > 0 && <p>{`Needs: ${namesOf(needs, choices)}`}</p>}
        {sampleNames(group).map((name, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the samples of one preview stay in their places
          <p key={place} dir="auto" title={name} className="truncate text-left text-ink">
            {name}
          </p>
        ))}
        {[...reasons].map((reason) => (
          <p key={reason} className="text-warn">
            {reason}
          </p>
        ))}
      </div>
    </div>
  );
}
