import { type ReactNode, type RefObject, useState } from "react";
import { useLocation } from "react-router";
import { UnsavedChangesDialog, useGlobalDirty } from "../../kit";
import { tabPath } from "../workTabs/useOpenTabs";

/**
 * Goes somewhere, once the person has said what becomes of unsaved changes. There is nothing to ask where this page
 * stays open as it is: when the destination is open in another tab, or gets a new one.
 */
type SafeNavigate = (go: () => void, destination: string, openNew?: boolean) => void;

/** How the layout navigates, and the question that it may show. */
export function useSafeNavigate(openPaths: RefObject<readonly string[] | null>): [SafeNavigate, ReactNode] {
  const forms = useGlobalDirty();
  const current = tabPath(useLocation());
  const [held, hold] = useState<{ go(): void }>();

  const handleSafeNavigate: SafeNavigate = (go, destination, openNew = false) => {
    const [pathname = ""] = destination.split("?");
    const page = tabPath({ pathname });
    const isOpenElsewhere = page !== current && openPaths.current?.includes(page);
    if (forms.isDirty && !openNew && !isOpenElsewhere) hold({ go });
    else go();
  };

  const leave = () => {
    forms.clearAll();
    hold(undefined);
    held?.go();
  };
  const save = async () => {
    if (await forms.saveAll()) leave();
  };
  const question = (
    <UnsavedChangesDialog
      open={held !== undefined}
      onSave={forms.hasSave ? save : undefined}
      onDiscard={leave}
      onCancel={() => hold(undefined)}
    />
  );
  return [handleSafeNavigate, question];
}
