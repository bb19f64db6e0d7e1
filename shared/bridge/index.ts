/*
 * Joins the types of the channels into one map and sets beside it the values that the host pushes.
 * A push's key is its channel, a dot and the method that subscribes, as
 * "posCounter.onSessionChanged". The greeting takes its names from both, so a renamed key must
 * change there too.
 */
import type { ImportEvent } from "../import/importProtocol";
import type { ActivityMethods } from "./activityMethods";
import type { BackupMethods, CompactionMethods, DriveMethods } from "./backupMethods";
import type { CounterChannel } from "./counterChannel";
import type { FbrChannel } from "./fbrChannel";
import type { FigureMethods } from "./figureMethods";
import type { ImporterChannel } from "./importerChannel";
import type { PrintMethods } from "./printMethods";
import type { RecoveryMethods } from "./recoveryMethods";
import type { ReportMethods } from "./reportMethods";
import type { SessionMethods } from "./sessionMethods";
import type { ShopPcMethods } from "./shopPcMethods";
import type { RowsFromElsewhere, StoreChannel } from "./storeChannel";
import type { PosBanner, UpdateMethods, UpdateState } from "./updateMethods";
import type { WhatsAppMethods } from "./whatsAppMethods";

/** The desktop services: one file an area, joined here. */
export type DesktopChannel = SessionMethods &
  RecoveryMethods &
  ActivityMethods &
  UpdateMethods &
  ShopPcMethods &
  PrintMethods &
  ReportMethods &
  FigureMethods &
  WhatsAppMethods &
  BackupMethods &
  DriveMethods &
  CompactionMethods;

/** The five channels between the screens and the host. */
export interface Channels {
  posData: StoreChannel;
  /**
   * Refusals reject here, as `REJECTING` lists it. A method name used in two areas would become an
   * overload of both.
   */
  posDesktop: DesktopChannel;
  /**
   * A refusal resolves with `ok: false`, so callers must look at `ok` before `data`.
   */
  posCounter: CounterChannel;
  posImporter: ImporterChannel;
  posFbr: FbrChannel;
}

/**
 * Grows with the map: a new channel also needs its entry in the greeting's `methods`, a record
 * over these names.
 */
export type ChannelName = keyof Channels;

/** What the host tells the screens without being asked, by the name the screens subscribe with. */
export interface Pushes {
  "posData.onExternalChange": string[];
  "posData.onRowsFromElsewhere": Record<string, RowsFromElsewhere>;
  "posDesktop.onUpdateState": UpdateState;
  "posDesktop.onPosBannerChanged": PosBanner | null;
  "posDesktop.onBackupProgress": string;
  "posDesktop.onCompactProgress": string;
  "posImporter.subscribe": ImportEvent;
  "posCounter.onSessionChanged": string;
}
