// Who may import whom, and what modules may be called. The list says what is allowed: a new area is held to it from the
// day its folder appears.
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

const ROOMS = [
  { room: "shared", folder: /^shared\//, mayImport: [], packages: /^zod$/ },
  { room: "the host", folder: /^host\//, mayImport: ["shared"], packages: /^(?!react|radix-ui|sonner|lucide)/ },
  { room: "core", folder: /^frontend\/core\//, mayImport: ["shared"], packages: /^(?!node:)/ },
  { room: "the bridge", folder: /^frontend\/bridge\//, mayImport: ["shared"], packages: /^$/ },
  { room: "the kit", folder: /^frontend\/kit\//, mayImport: ["shared", "core"], packages: /^(?!node:)/ },
  {
    room: "the frame",
    folder: /^frontend\/frame\//,
    mayImport: ["shared", "core", "the kit", "an area's door"],
    packages: /^(?!node:)/,
  },
  {
    room: (file) => `the area ${file.split("/")[1]}`,
    folder: /^frontend\/[^/]+\//,
    mayImport: ["shared", "core", "the kit's door", "an area's door"],
    packages: /^(?!node:)/,
  },
];

/** These name the screens of every area by their own files: loaded on first use, a door would bring the whole area along. */
const NAMES_SCREENS = /^frontend\/(?:frame\/|settings\/settingsTabs\.ts$)/;
const IS_COMPONENT = /\/[A-Z][^/]*$/;
/** What else an area lets others load on first use. */
const LOADED_LATER = [
  "agri/kissan/KissanReceivable",
  "agri/registers/AgriRegisters",
  "catalogue/import/findReplacedProducts",
  "import/spreadsheet/reading/readSpreadsheet",
  "printing/document/layoutScript",
  "printing/runtime/printPage",
  "printing/runtime/receiptContext",
  "printing/urduFont",
  "sale/held/leaveSale",
  "sale/screen/POSSales",
  "server/lost/FormerCounterNote",
  "server/lost/LostServer",
  "server/pairing/ConnectAgain",
].map((path) => `frontend/${path}`);

/** Whatever is written waits its turn: nobody but the store itself sends rows. */
const WRITES_AT_ONCE = "frontend/core/store/rowPatches";

const IMPORT = /(?:\bfrom\s+|\bimport\s+|\bimport(\()\s*)["']([^"'\n]+)["']/g;
/** Tests look behind every door. */
const IS_TEST = /\.test\.tsx?$|\/testing\/|\/testShop\.ts$/;
const IS_NO_CODE = /\.(?:css|json|svg)(?:\?\w+)?$/;

function roomOf(file) {
  const found = ROOMS.find(({ folder }) => folder.test(file));
  return found && { ...found, room: typeof found.room === "string" ? found.room : found.room(file) };
}

function isAllowed(home, target, mayLoad) {
  const { room } = roomOf(target) ?? {};
  if (room === home.room || home.mayImport.includes(room) || IS_NO_CODE.test(target)) return true;
  const isDoor = /^frontend\/[^/]+\/index$/.test(target);
  if (room === "the kit") return isDoor && home.mayImport.includes("the kit's door");
  const isAreas = target.startsWith("frontend/") && room !== "core" && room !== "the bridge";
  return isAreas && home.mayImport.includes("an area's door") && (isDoor || mayLoad);
}

/** A sentence for each import of a file that crosses a border. */
export function brokenBorders(file, text) {
  const home = roomOf(file);
  if (!home || IS_TEST.test(file)) return [];
  return [...text.matchAll(IMPORT)].flatMap(([, isLoadedLater, name]) => {
    if (!name.startsWith(".")) return home.packages.test(name) ? [] : [`${file}: ${home.room} can't use ${name}`];
    const path = join(file, "..", name).replaceAll("\\", "/");
    const target = /^frontend\/[^/.]+$/.test(path) ? `${path}/index` : path;
    const isPastQueue = target === WRITES_AT_ONCE && !file.startsWith("frontend/core/store/");
    const isOffered = LOADED_LATER.includes(target) || (NAMES_SCREENS.test(file) && IS_COMPONENT.test(target));
    return isAllowed(home, target, isLoadedLater && isOffered) && !isPastQueue
      ? []
      : [`${file}: ${home.room} can't import ${path}`];
  });
}

/** A sentence for each pair of modules whose names differ in capitals alone: Windows takes one for the other. */
export function sameOnWindows(files) {
  const modules = new Map();
  return files.flatMap((file) => {
    const module = file.replace(/(?:\/index)?\.tsx?$/, "");
    const other = modules.get(module.toLowerCase());
    modules.set(module.toLowerCase(), { file, module });
    return other && other.module !== module ? [`${file}: on Windows this is ${other.file}, so rename one`] : [];
  });
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const root = join(import.meta.dirname, "..");
  const files = ["shared", "host", "frontend", "tests", "bench"]
    .flatMap((folder) => readdirSync(join(root, folder), { recursive: true }).map((file) => join(folder, file)))
    .map((file) => file.replaceAll("\\", "/"))
    .filter((file) => /\.tsx?$/.test(file));
  const broken = [
    ...sameOnWindows(files),
    ...files.flatMap((file) => brokenBorders(file, readFileSync(join(root, file), "utf8"))),
  ];
  for (const sentence of broken) console.log(sentence);
  process.exitCode = broken.length === 0 ? 0 : 1;
}
