/*
 * Runs the installation and reports it as one state object. `start` first walks through the timed
 * messages and then calls `finish`, which does the real work; `retry` goes to `finish` directly,
 * without the waiting. Each report replaces the whole object, so an old error disappears with the
 * next one.
 */
import { useState } from "react";
import { desktopMessage } from "../core/desktopMessage";
import { installShop } from "./installShop";
import type { Answers } from "./wizardState";

/** What the page says on the way; the shop itself is made in an instant once they are through. */
const TASKS = [
  { message: "Initializing database engine...", percent: 12 },
  { message: "Creating database schema...", percent: 25 },
  { message: "Building product tables...", percent: 38 },
  { message: "Setting up admin account...", percent: 52 },
  { message: "Configuring business settings...", percent: 65 },
  { message: "Applying security policies...", percent: 78 },
  { message: "Generating initial data...", percent: 88 },
  { message: "Finalizing installation...", percent: 96 },
];

export interface Installation {
  message: string;
  percent: number;
  /** Why there is no shop yet. */
  error?: string;
  /**
   * Set only after the full bar has been shown for 400 ms.
   */
  isDone?: boolean;
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

export function useInstallation(answers: Answers) {
  const [installation, setInstallation] = useState<Installation>({ message: "", percent: 0 });

  const finish = async () => {
    try {
      await installShop(answers);
    } catch (failure) {
      // A failure ends up in the state, not with the caller: `start` and `retry` resolve either
      // way.
      const error = desktopMessage(failure, "The shop could not be set up.");
      return setInstallation({ message: "", percent: 0, error });
    }
    const done = { message: "Setup complete!", percent: 100 };
    setInstallation(done);
    await pause(400);
    setInstallation({ ...done, isDone: true });
  };

  return {
    installation,
    async start() {
      setInstallation({ message: "", percent: 0 });
      for (const task of TASKS) {
        setInstallation(task);
        // Between 480 and 680 ms each, so the eight messages take about 4 to 5.5 seconds.
        await pause(480 + Math.random() * 200);
      }
      await finish();
    },
    async retry() {
      setInstallation({ message: "Finalizing installation...", percent: 0 });
      await finish();
    },
  };
}
