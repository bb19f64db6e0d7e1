/** For tests: stands in for `runTask` and does the tasks of backups in the test's own thread. */
export async function runTask(name: string, order: unknown, say = () => {}): Promise<unknown> {
  const { backupTasks } = await import("./backupTasks");
  const tasks = backupTasks as unknown as Record<string, (order: unknown, say: unknown) => unknown>;
  return tasks[name]?.(structuredClone(order), say);
}
