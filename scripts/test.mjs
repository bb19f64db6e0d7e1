// npm test: types, lint, rules and journeys, side by side.
import { spawn } from "node:child_process";
import { join } from "node:path";
import { build, install, orStop, provideBrowser, root } from "./prepare.mjs";

await orStop(() => {
  install();
  build();
  provideBrowser();
});

const checks = [
  ["Types of shared", "typescript/bin/tsc", "-p", "shared"],
  ["Types of host", "typescript/bin/tsc", "-p", "host"],
  ["Types of frontend", "typescript/bin/tsc", "-p", "frontend"],
  ["Types of tests", "typescript/bin/tsc", "-p", "tests"],
  ["Types of bench", "typescript/bin/tsc", "-p", "bench"],
  ["Borders between the folders", "../scripts/borders.mjs"],
  ["Lint and format", "@biomejs/biome/bin/biome", "check", "--max-diagnostics=50"],
].map(check);

const tests = runTests();
const failedChecks = (await Promise.all(checks)).filter((passed) => !passed).length;
tests.show();
const { passed, failed, exitCode } = await tests.result;
// A run that ends badly without a failed test (a worker that died, say) is a failure all the same.
const failures = failedChecks + (failed || (exitCode === 0 ? 0 : 1));
console.log(`\n${passed} passed, ${failures} failed`);
process.exitCode = failures === 0 ? 0 : 1;

/** Prints what a check found, in one piece, and answers whether it passed. */
async function check([title, program, ...options]) {
  const child = startTool(program, options);
  let output = "";
  const collect = (text) => {
    output += text;
  };
  child.stdout.setEncoding("utf8").on("data", collect);
  child.stderr.setEncoding("utf8").on("data", collect);
  const exitCode = await ended(child);
  console.log(exitCode === 0 ? `${title}: passed` : `${title}: FAILED\n${output}`);
  return exitCode === 0;
}

/** The tests start at once; what they print waits until the checks have had their say, so that it comes last. */
function runTests() {
  const child = startTool("vitest/vitest.mjs", ["run", "--reporter=default", "--reporter=./scripts/testCounts.mjs"]);
  const held = [];
  let write = (text) => held.push(text);
  child.stdout.on("data", (text) => write(text));
  child.stderr.on("data", (text) => write(text));

  let counts = { passed: 0, failed: 0 };
  child.on("message", (message) => {
    counts = message;
  });
  return {
    show() {
      write = (text) => process.stdout.write(text);
      held.forEach(write);
    },
    result: ended(child).then((exitCode) => ({ ...counts, exitCode })),
  };
}

function startTool(program, options) {
  return spawn(process.execPath, [join(root, "node_modules", program), ...options], {
    cwd: root,
    stdio: ["ignore", "pipe", "pipe", "ipc"],
  });
}

function ended(child) {
  return new Promise((resolve) => child.on("close", resolve));
}
