/** Tells `npm test` how many tests passed and failed. A file that could not even be loaded counts as one failure. */
export default class TestCounts {
  onTestRunEnd(modules) {
    const tests = modules.flatMap((module) => [...module.children.allTests()]);
    const count = (state) => tests.filter((test) => test.result().state === state).length;
    const broken = modules.filter((module) => !module.ok() && [...module.children.allTests("failed")].length === 0);
    process.send?.({ passed: count("passed"), failed: count("failed") + broken.length });
  }
}
