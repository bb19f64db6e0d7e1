import { type ChildProcess, spawn } from "node:child_process";

export interface HelperTask {
  id: number;
  name: string;
  values: unknown[];
}

export type HelperAnswer = { id: number } & ({ value: unknown } | { fault: string });

/** Nobody does the task any more: the process has crashed, or took longer than the limit and was ended. */
export class HelperEnded extends Error {}

interface Helper {
  process: ChildProcess;
  /** What is done with the answers that are still to come. */
  waiting: Map<number, (answer: Omit<HelperAnswer, "id"> | HelperEnded) => void>;
}

type Tasks = Record<string, (...values: never[]) => unknown>;

/**
 * A process of the host's own for what may hang or crash. It starts with the first task and stays for the next ones;
 * after an unhappy end, the next task starts a new one.
 */
export function createHelperProcess<Known extends Tasks>(program: string) {
  let current: Helper | undefined;
  let lastId = 0;

  function start(): Helper {
    const helper: Helper = {
      process: spawn(process.execPath, [program], {
        stdio: ["ignore", "ignore", "ignore", "ipc"],
        serialization: "advanced",
        windowsHide: true,
      }),
      waiting: new Map(),
    };
    helper.process.on("message", ({ id, ...answer }: HelperAnswer) => helper.waiting.get(id)?.(answer));
    const end = () => {
      if (current === helper) current = undefined;
      for (const hear of helper.waiting.values()) hear(new HelperEnded(`${program} has ended.`));
    };
    helper.process.on("exit", end);
    helper.process.on("error", end);
    return helper;
  }

  return function ask<Name extends keyof Known & string>(
    name: Name,
    values: Parameters<Known[Name]>,
    limit: number,
  ): Promise<Awaited<ReturnType<Known[Name]>>> {
    current ??= start();
    const { process, waiting } = current;
    const id = ++lastId;
    return new Promise((done, failed) => {
      const patience = setTimeout(() => process.kill("SIGKILL"), limit);
      waiting.set(id, (answer) => {
        clearTimeout(patience);
        waiting.delete(id);
        if (answer instanceof Error) failed(answer);
        else if ("fault" in answer) failed(new Error(String(answer.fault)));
        else done((answer as { value: Awaited<ReturnType<Known[Name]>> }).value);
      });
      process.send({ id, name, values } satisfies HelperTask);
    });
  };
}
