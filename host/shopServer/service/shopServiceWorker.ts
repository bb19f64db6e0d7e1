import { answerServiceManager } from "./answerServiceManager";

// What Windows starts as a service. It has little patience with one that doesn't answer, and a cold PC reads the whole
// program slowly.
await answerServiceManager();
await import("../program/shopServer");
