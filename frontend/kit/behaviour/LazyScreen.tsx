import { Unplug } from "lucide-react";
import { type ComponentType, useEffect, useState } from "react";
import { Button } from "../Button";
import { EmptyState } from "../lists/EmptyState";
import { Spinner } from "../Spinner";

type Load = () => Promise<ComponentType>;

const loaded = new Map<Load, ComponentType>();

/** Fetches the code of a screen. One that was fetched beforehand stands as soon as it is opened. */
export async function fetchScreen(load: Load): Promise<void> {
  loaded.set(load, await load());
}

/** A screen whose code is fetched when it is first opened, and then kept. */
export function LazyScreen({ load }: { load: Load }) {
  const [state, setState] = useState<"loading" | "loaded" | "failed">("loading");
  const Screen = loaded.get(load);

  useEffect(() => {
    // Also one that has come since it was drawn here: nothing else would draw it.
    if (state !== "loading" || Screen) return;
    fetchScreen(load).then(
      () => setState("loaded"),
      (error) => {
        console.error("A screen could not be loaded.", error);
        setState("failed");
      },
    );
  }, [state, load, Screen]);

  if (Screen) return <Screen />;
  if (state === "failed") {
    return (
      <EmptyState
        icon={Unplug}
        title="This page could not be opened."
        note="Check that Kavro POS is still running, then try again."
        action={<Button onClick={() => setState("loading")}>Try again</Button>}
      />
    );
  }
  return (
    <div className="late grid h-full place-items-center">
      <Spinner label="Opening…" />
    </div>
  );
}
