/*
 * Shows one settings tab out of those the role may open. A pressed tab goes into the address, and
 * from there into `asked`, which picks the tab. With unsaved forms it waits in `pending` first,
 * and the dialog stays open until somebody saves, discards or cancels.
 */
import { Lock } from "lucide-react";
import { useState } from "react";
import { useSearchParams } from "react-router";
import { useAuth } from "../core/auth";
import { EmptyState, LazyScreen, Page, Tabs, UnsavedChangesDialog, useGlobalDirty } from "../kit";
import { SETTINGS_TABS } from "./settingsTabs";

/** The settings that somebody may open, one tab at a time. The address names the tab, so that other screens can. */
export function Settings() {
  const auth = useAuth();
  const forms = useGlobalDirty();
  const [query, setQuery] = useSearchParams();
  const [asked, setAsked] = useState(query.get("tab") ?? "account");
  const [pending, setPending] = useState<string | null>(null);

  // An address without a tab leaves the last one open.
  const named = query.get("tab");
  // Setting state while rendering makes React render again at once. The comparison ends it, since
  // the two are equal the next time.
  if (named && named !== asked) setAsked(named);

  const tabs = SETTINGS_TABS.filter((tab) => tab.isFor(auth));
  const shown = tabs.find((tab) => tab.id === asked) ?? tabs[0];
  if (!shown) return <NoSettings />;

  // Replacing the entry keeps the back button from stepping through every tab visited.
  const select = (id: string) => setQuery({ tab: id }, { replace: true });
  // Reached after discarding, or after `saveAll` succeeded; otherwise `pending` stays set and the
  // dialog open.
  const leave = () => {
    if (pending) select(pending);
    setPending(null);
  };
  return (
    <Page title="Settings" subtitle="Manage system configuration">
      <Tabs
        label="Settings sections"
        tabs={tabs}
        value={shown.id}
        onChange={forms.isDirty ? setPending : select}
        vertical
      >
        <LazyScreen load={shown.load} />
      </Tabs>
      <UnsavedChangesDialog
        open={pending !== null}
        onSave={forms.hasSave ? async () => (await forms.saveAll()) && leave() : undefined}
        onDiscard={() => {
          forms.clearAll();
          leave();
        }}
        onCancel={() => setPending(null)}
      />
    </Page>
  );
}

function NoSettings() {
  return (
    <EmptyState
      icon={Lock}
      title="No settings for your role"
      note="Ask an administrator if you need to change something here."
    />
  );
}
