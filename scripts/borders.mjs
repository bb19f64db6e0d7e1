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

/** The host's folders from the ground up: each imports only those below it, and those of one floor don't know each other. */
const FLOORS = [
  ["database"],
  ["desktop"],
  ["access"],
  ["backup"],
  ["shopServer"],
  ["counter"],
  ["import", "printing", "updates", "whatsapp"],
  ["reports"],
  ["serverPc"],
  ["signIn"],
  ["bridge"],
];
/** What lies beside the folders is for all of them, so it knows only the lowest two; these stand on top. */
const IS_ROOF = /^host\/(?:main|shop)(?:\.ts)?$/;
const LOWEST = 2;
/** Tests, their helpers and the random walk look everywhere. */
const SEES_ALL_FLOORS = /\/test[A-Z]\w*\.ts$|^host\/counter\/walk\//;

/** These name the screens of every area by their own files: loaded on first use, a door would bring the whole area along. */
const NAMES_SCREENS = /^frontend\/(?:frame\/|settings\/settingsTabs\.ts$)/;
const IS_COMPONENT = /\/[A-Z][^/]*$/;
/** What else an area lets others load on first use. */
const LOADED_LATER = [
  "agri/kissan/KissanReceivable",
  "agri/registers/AgriRegisters",
  "catalogue/import/findReplacedProducts",
  "catalogue/import/importShopProducts",
  "catalogue/import/plannedProducts",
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

/** -1 is what lies beside the folders, and a folder that has no place yet. */
const floorOf = (path) => FLOORS.findIndex((floor) => floor.includes(path.split("/")[1]));

/** Whether a file of the host may look down to the other one, or into its own folder. */
function isAbove(file, target) {
  if (IS_ROOF.test(file) || SEES_ALL_FLOORS.test(file)) return true;
  if (IS_ROOF.test(target)) return false;
  const home = /^host\/[^/]+$/.test(file) ? LOWEST : floorOf(file);
  return floorOf(target) < home || file.split("/")[1] === target.split("/")[1];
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
  const isHost = home.room === "the host";
  if (/^host\/[^/]+\//.test(file) && floorOf(file) === -1)
    return [`${file}: give its folder a place among the floors in scripts/borders.mjs`];
  return [...text.matchAll(IMPORT)].flatMap(([, isLoadedLater, name]) => {
    if (!name.startsWith(".")) return home.packages.test(name) ? [] : [`${file}: ${home.room} can't use ${name}`];
    const path = join(file, "..", name).replaceAll("\\", "/");
    const target = /^frontend\/[^/.]+$/.test(path) ? `${path}/index` : path;
    const isPastQueue = target === WRITES_AT_ONCE && !file.startsWith("frontend/core/store/");
    if (isHost && target.startsWith("host/") && !isAbove(file, target))
      return [`${file}: ${path} lies no floor below it`];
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
