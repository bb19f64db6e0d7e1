import { useEffect, useEffectEvent, useState } from "react";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import type { Cancelled } from "../../../shared/bridge/operations";
import { desktopMessage } from "../../core/desktopMessage";
import { useAction } from "../../kit";
import { dataOf } from "./shopChannel";

interface Options<State> {
  /** Asks the host how things stand. */
  read(): Promise<State>;
  /** Said when that can't be learnt. */
  unavailable: string;
  /** Said when an action got no answer. */
  unfinished: string;
  /** Said when somebody has dismissed a prompt. */
  cancelled?: string;
  /** The events of the window after which things may stand otherwise. */
  hears?: readonly string[];
}

export interface Panel<State> {
  /** How things stand at the host; undefined until it has answered. */
  state: State | undefined;
  /** The action that is under way. */
  doing: string | undefined;
  error: string;
  said: string;
  say(sentence: string): void;
  refresh(): Promise<void>;
  /** For what looks by itself every so often: says nothing when it fails. */
  refreshQuietly(): Promise<void>;
  /**
   * Has the host do something, says how it ended and asks how things stand now. Never two at a time. Answers what the
   * host has brought, or nothing when it refused or somebody cancelled it.
   */
  act<Data extends object>(
    name: string,
    ask: () => Promise<CounterAnswer<Data>>,
    done?: string | ((data: Data) => string),
  ): Promise<Data | undefined>;
}

/** What all panels around the shop server have in common: they show what the host says, never what they assume. */
export function usePanel<State>({
  read,
  unavailable,
  unfinished,
  cancelled = "Action cancelled.",
  hears = [],
}: Options<State>): Panel<State> {
  const [state, setState] = useState<State>();
  const [doing, setDoing] = useState<string>();
  const [said, say] = useState("");
  const { error, setError, run } = useAction(unfinished);

  const refreshQuietly = () => read().then(setState, (failure) => console.info(unavailable, failure));
  const refresh = async () => {
    try {
      setState(await read());
    } catch (failure) {
      setError(desktopMessage(failure, unavailable));
    }
  };
  const refreshNow = useEffectEvent(() => void refresh());
  const events = hears.join(" ");
  useEffect(() => {
    refreshNow();
    const names = events.split(" ").filter(Boolean);
    for (const name of names) window.addEventListener(name, refreshNow);
    return () => {
      for (const name of names) window.removeEventListener(name, refreshNow);
    };
  }, [events]);

  const act = async <Data extends object>(
    name: string,
    ask: () => Promise<CounterAnswer<Data>>,
    done: string | ((data: Data) => string) = "",
  ) => {
    let brought: Data | undefined;
    await run(async () => {
      setDoing(name);
      say("");
      try {
        const data = await dataOf(ask());
        if ((data as Cancelled).cancelled) return say(cancelled);
        brought = data;
        say(typeof done === "string" ? done : done(data));
      } finally {
        // What became of the action stands, whatever becomes of this.
        await refreshQuietly();
        setDoing(undefined);
      }
    });
    return brought;
  };
  return { state, doing, error, said, say, refresh, refreshQuietly, act };
}
