/*
 * Runs the one task its thread was started with and posts the result; a failure posts nothing.
 */
import { parentPort, workerData } from "node:worker_threads";
import { driveTasks } from "./driveTasks";
import type { TaskOrder } from "./startTask";

const { name, order } = workerData as TaskOrder;
const task = driveTasks[name] as (order: unknown) => Promise<unknown>;
parentPort?.postMessage(await task(order));
