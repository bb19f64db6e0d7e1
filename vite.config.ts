import { readFileSync } from "node:fs";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

/** Our files only define things, except those that import another for its effect, such as styles. */
function hasEffect(file: string): boolean {
  const isOurs = /^(?!.*node_modules).*\/(frontend|shared)\/.*\.tsx?$/.test(file);
  return !isOurs || /^import "/m.test(readFileSync(file, "utf8"));
}

export default defineConfig({
  root: "frontend",
  plugins: [react(), tailwindcss()],
  build: {
    target: "chrome120",
    emptyOutDir: true,
    chunkSizeWarningLimit: 2_000,
    // Names what the screens are made of; the host's packages keep their licences beside them in node_modules.
    license: { fileName: "licences.md" },
    // An index file brings no more than what is used of it, so that the first screen waits for its own code alone.
    rolldownOptions: { treeshake: { moduleSideEffects: hasEffect } },
  },
});
