/*
 * Shows one list editor at a time under tabs and keeps unsaved work from being lost on a switch.
 * The active editor reports its state through `onDirtyChange`; while it is dirty, picking a tab
 * just notes the wanted id in `asked`, which opens the dialog. Discarding carries out that switch
 * through `open`, and cancelling forgets it.
 */
import { type ComponentType, useState } from "react";
import { useBusinessType } from "../../core/settings";
import { Tabs, UnsavedChangesDialog } from "../../kit";
import { ProductListsSettings } from "./ProductListsSettings";
import type { EditorProps } from "./SavedOptions";
import { BrandsSettings, CategoriesSettings, ColorsSettings, SizesSettings } from "./savedLists";

interface Section {
  id: string;
  label: string;
  Editor: ComponentType<EditorProps>;
  /** Shown only where the variants of the business type have it. */
  attribute?: string;
}

/**
 * The inline editors stand at module level so that they stay the same component between renders;
 * made inside `AttributesSettings` they would remount on each render and lose what was typed.
 */
const SECTIONS: readonly Section[] = [
  { id: "categories", label: "Categories", Editor: CategoriesSettings },
  { id: "brands", label: "Brands", Editor: BrandsSettings },
  { id: "units", label: "Units", Editor: (editor) => <ProductListsSettings {...editor} kind="units" /> },
  {
    id: "departments",
    label: "Departments",
    Editor: (editor) => <ProductListsSettings {...editor} kind="departments" />,
  },
  { id: "sizes", label: "Sizes", Editor: SizesSettings, attribute: "size" },
  { id: "colors", label: "Colors", Editor: ColorsSettings, attribute: "color" },
];

/** These count as one where something is unsaved. */
const TOGETHER = ["categories", "units", "departments"];

/** The lists that products are described with, one at a time. */
export function AttributesSettings() {
  const { variantAttributes } = useBusinessType();
  const [active, setActive] = useState("categories");
  const [isDirty, setDirty] = useState(false);
  const [asked, ask] = useState<string>();

  // With unsaved edits under Categories, Units and Departments are marked too, but Brands isn't.
  // With unsaved edits under Brands, no other tab is marked.
  const sections = SECTIONS.filter(
    ({ attribute }) => !attribute || variantAttributes.some(({ key }) => key === attribute),
  ).map((section) => ({
    ...section,
    isUnsaved: isDirty && section.id !== active && [section.id, active].every((id) => TOGETHER.includes(id)),
  }));
  const Editor = SECTIONS.find(({ id }) => id === active)?.Editor ?? CategoriesSettings;

  // The new key discards the old editor with its edits, so the dirty state has to be cleared along
  // with it.
  const open = (id: string) => {
    setActive(id);
    setDirty(false);
    ask(undefined);
  };
  return (
    <section className="grid gap-1.5">
      <h2 className="font-strong text-page-ink">Product options</h2>
      <Tabs label="Product options" tabs={sections} value={active} onChange={isDirty ? ask : open}>
        <Editor key={active} onDirtyChange={setDirty} />
      </Tabs>
      <UnsavedChangesDialog
        open={asked !== undefined}
        onDiscard={() => asked && open(asked)}
        onCancel={() => ask(undefined)}
      />
    </section>
  );
}
