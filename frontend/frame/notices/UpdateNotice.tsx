import { X } from "lucide-react";
import { useState } from "react";
import { APP_NAME } from "../../core/look/appName";
import { useAppUpdate } from "../../core/useAppUpdate";
import { Button, IconButton } from "../../kit";

const TEXTS: Partial<Record<string, string>> = {
  available: "A new update is available. Download it when you are ready.",
  ready: "Update is ready. Restart when you have finished your work.",
};

/**
 * A card in the lower right corner, until somebody has seen it: once for a new version, and once more when it can be
 * installed. It has its own room there, since that corner is where pages have their buttons.
 */
export function UpdateNotice({ onOpen }: { onOpen(): void }) {
  const { state } = useAppUpdate();
  const [closed, setClosed] = useState<string>();
  const news = `${state.version} ${state.status}`;
  const text = TEXTS[state.status];
  if (!text || closed === news) return null;

  return (
    <section
      aria-label={`${APP_NAME} update available`}
      className="card mx-3 mb-3 flex flex-none items-center gap-3 self-end py-2 pr-2 pl-3.5"
    >
      <h2 className="font-strong">
        {APP_NAME} {state.version}
      </h2>
      <p className="text-muted">{text}</p>
      <Button
        variant="main"
        onClick={() => {
          setClosed(news);
          onOpen();
        }}
      >
        View Update
      </Button>
      <IconButton icon={X} label="Dismiss update notification" onClick={() => setClosed(news)} />
    </section>
  );
}
