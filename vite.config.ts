import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

export default defineConfig({
  root: "frontend",
  plugins: [react(), tailwindcss()],
  build: { target: "chrome120", emptyOutDir: true, chunkSizeWarningLimit: 2_000 },
});
