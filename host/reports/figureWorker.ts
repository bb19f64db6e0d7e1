/*
 * Answers the questions posted to this thread through a desk opened on the shop's file, which can
 * also pull waiting questions itself.
 */
import { type MessagePort, parentPort, receiveMessageOnPort, workerData } from "node:worker_threads";
import { openFigureDesk } from "./figureDesk";
import type { Question } from "./figureQuestions";

const port = parentPort as MessagePort;
const take = openFigureDesk(
  workerData as string,
  () => receiveMessageOnPort(port)?.message as Question | undefined,
  (answer) => port.postMessage(answer),
);
port.on("message", take);
