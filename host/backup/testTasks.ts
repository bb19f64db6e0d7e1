/** For tests: stands in for `startTask` and does the tasks of backups in the test's own thread. */
export function startTask(name: string, order: unknown, say = () => {}) {
  const answer = import("./backupTasks").then(({ backupTasks }) => {
    const tasks = backupTasks as unknown as Record<string, (order: unknown, say: unknown) => unknown>;
    return tasks[name]?.(structuredClone(order), say);
  });
  return { answer, stop: async () => {} };
}

export const runTask = (...given: Parameters<typeof startTask>) => startTask(...given).answer;
