import koffi from "koffi";
import { SERVICE } from "./windowsService";

const MAIN = koffi.proto("void ServiceMain(uint32_t count, void *names)");
const HANDLER = koffi.proto("uint32_t ServiceHandler(uint32_t control, uint32_t event, void *data, void *context)");
const ENTRY = koffi.struct({ name: "str16", main: koffi.pointer(MAIN) });
const STATUS = koffi.struct({
  kind: "uint32_t",
  state: "uint32_t",
  accepts: "uint32_t",
  exitCode: "uint32_t",
  ownExitCode: "uint32_t",
  step: "uint32_t",
  patience: "uint32_t",
});

const services = koffi.load("advapi32.dll");
const dispatch = services.func("StartServiceCtrlDispatcherW", "bool", [koffi.pointer(ENTRY)]);
const handleControls = services.func("RegisterServiceCtrlHandlerExW", "void *", [
  "str16",
  koffi.pointer(HANDLER),
  "void *",
]);
const setStatus = services.func("SetServiceStatus", "bool", ["void *", koffi.pointer(STATUS)]);

const OWN_PROCESS = 0x10;
const STOPPED = 1;
const STOPPING = 3;
const RUNNING = 4;
const STOP = 1;
/** Sooner than an ordinary shutdown, while the database's own processes still run. */
const BEFORE_SHUTDOWN = 15;
const ACCEPTED = 0x1 | 0x100;
/** How long the database may take to close, in milliseconds. */
const PATIENCE = 60_000;

/**
 * Makes this process the service that Windows has started. Windows' wish that it ends comes as a SIGTERM. When it ends by a
 * fault, Windows starts it again.
 */
export function answerServiceManager(): Promise<void> {
  let service: unknown;
  const say = (state: number, { accepts = 0, exitCode = 0, patience = 0 } = {}) =>
    setStatus(service, { kind: OWN_PROCESS, state, accepts, exitCode, ownExitCode: 0, step: 0, patience });

  const handler = koffi.register((control: number) => {
    if (control !== STOP && control !== BEFORE_SHUTDOWN) return 0;
    say(STOPPING, { patience: PATIENCE });
    // Nothing is open yet where nobody listens.
    if (!process.emit("SIGTERM", "SIGTERM")) process.exit();
    return 0;
  }, koffi.pointer(HANDLER));

  return new Promise((resolve, reject) => {
    const main = koffi.register(() => {
      service = handleControls(SERVICE, handler, null);
      say(RUNNING, { accepts: ACCEPTED });
      process.on("exit", (exitCode) => say(STOPPED, { exitCode }));
      resolve();
    }, koffi.pointer(MAIN));
    const services = [
      { name: "", main },
      { name: null, main: null },
    ];
    // Answers when the service has stopped, or at once when Windows has started no service here.
    dispatch.async(services, (fault: unknown) => reject(fault ?? new Error("Windows has started no service here.")));
  });
}
