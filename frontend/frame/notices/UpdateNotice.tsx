import { X } from "lucide-react";
import { useState } from "react";
import { APP_NAME } from "../../core/look/appName";
import { useAppUpdate } from "../../core/useAppUpdate";
import { Button, IconButton } from "../kit";

const TEXTS: Partial<Record<string, string>> = {
  available: "A new update is available. Download it when you are ready.",
  ready: "Update is ready. Restart when you have finished your work.",
};

/** A card in the corner, until somebody has seen it: once for a new version, and once more when it can be installed. */
export function UpdateNotice({ onOpen }: { onOpen(): void }) {
  const { state } = useAppUpdate();
  const [closed, setClosed] = useState<string>();
  const news = `${state.version} ${state.status}`;
  const text = TEXTS[state.status];
  if (!text || closed === news) return null;

  return (
    <section
      aria-label={`${APP_NAME} update available`}
      className="fixed right-4 bottom-4 z-40 w-80 rounded-xl border border-border bg-card p-3.5 shadow-popup"
    >
      <header className="flex items-center justify-between">
        <h2 className="font-strong">
          {APP_NAME} {state.version}
        </h2>
        <IconButton icon={X} label="Dismiss update notification" onClick={() => setClosed(news)} />
      </header>
      <p className="mt-1 mb-3 text-muted">{text}</p>
      <Button
        variant="main"
        onClick={() => {
          setClosed(news);
          onOpen();
        }}
      >
        View Update
      </Button>
    </section>
  );
}
