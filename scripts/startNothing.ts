// Set up before each rule: nothing but what a test imports tells which tests start programs, so none is overlooked.
import { ChildProcess } from "node:child_process";

Object.assign(ChildProcess.prototype, {
  spawn() {
    throw new Error("This test starts a program. Name what it imports for that in STARTERS of vitest.config.ts.");
  },
});
