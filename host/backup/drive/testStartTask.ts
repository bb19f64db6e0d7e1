/** For tests: stands in for `startTask` and works in the test's own thread. */
export function startTask(name: string, order: unknown) {
  const answer = import("./driveTasks").then(({ driveTasks }) => {
    const tasks = driveTasks as unknown as Record<string, (order: unknown) => unknown>;
    return tasks[name]?.(structuredClone(order));
  });
  return { answer, stop: async () => {} };
}
