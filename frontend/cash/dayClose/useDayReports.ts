import { useCallback, useEffect, useRef, useState } from "react";
import type { DailyEmailStatus } from "../../../shared/bridge/reportMethods";
import { reportedDate } from "../../../shared/reports/reportedDate";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";

/** The ways on which the day's report reaches the owner. */
export interface ReportChannels {
  /** On the tills of a shop: only WhatsApp needs somebody at the screen. */
  isSentByServer: boolean;
  isEmailOn: boolean;
  /** Why no e-mail would be sent; empty while all is well. */
  emailProblem: string;
  whatsapp: readonly { name: string }[];
}

/** Of a close, what its report needs. */
type ClosedDay = Parameters<typeof reportedDate>[0] & { id?: string };

const WHATSAPP_DELAY_MS = 600;

const askStatus = async (): Promise<DailyEmailStatus | undefined> =>
  window.posDesktop?.dailyEmailStatus?.().catch(() => undefined);

async function readChannels(): Promise<ReportChannels> {
  const asked = window.posDesktop?.whatsappReportRecipients?.().catch(() => []);
  const [status, whatsapp = []] = await Promise.all([askStatus(), asked]);
  const isEmailOn = status?.enabled === true;
  const isReady = isEmailOn && status.ready !== false;
  const problem = status?.problem || "Email reports are OFF in Settings → Day Close Reports.";
  const isSentByServer = status?.isSentByServer === true;
  return { isSentByServer, isEmailOn, emailProblem: isReady ? "" : problem, whatsapp };
}

/**
 * Sends the report of a closed day, by itself after the close and by hand later on. On an account of the shop server
 * (`isShared`) the closes are the server's, and the report goes by the date alone.
 */
export function useDayReports(isShared: boolean) {
  const [channels, setChannels] = useState<ReportChannels | null>(null);
  const [isEmailing, setEmailing] = useState(false);
  /** The place of the recipient for whom WhatsApp is being opened. */
  const [openingFor, setOpeningFor] = useState<number | null>(null);
  const isOpen = useRef(true);

  const readAgain = useCallback(async () => {
    if (!window.posDesktop?.dailyEmailStatus) return;
    const read = await readChannels();
    if (isOpen.current) setChannels(read);
  }, []);
  useEffect(() => {
    isOpen.current = true;
    void readAgain();
    return () => {
      isOpen.current = false;
    };
  }, [readAgain]);

  const reportOf = ({ id, ...close }: ClosedDay) => ({
    date: reportedDate(close),
    ...(!isShared && id && { closeId: String(id) }),
  });

  const emailReport = async (close: ClosedDay, isAutomatic = false) => {
    const orSay = (problem: string) => void (isAutomatic || showToast.error(problem));
    const { dailyEmailStatus, sendDailyReport } = window.posDesktop ?? {};
    if (!dailyEmailStatus || !sendDailyReport) return orSay("Email reports work in the desktop app.");
    if (!(await askStatus())?.enabled) {
      return orSay("Turn on daily email reports in Settings → Day Close Reports first.");
    }
    setEmailing(true);
    try {
      const { sent, recipients, reason } = await sendDailyReport(reportOf(close));
      if (sent) showToast.success(`Daily report emailed to ${recipients.join(", ")}.`);
      else showToast.warning(`Daily report not sent yet: ${reason}`);
    } catch (error) {
      showFailure(error, "The daily report could not be emailed.");
    }
    setEmailing(false);
    await readAgain();
  };

  const whatsappReport = async (close: ClosedDay, index: number) => {
    const send = window.posDesktop?.sendWhatsAppDayReport;
    if (!send) return;
    setOpeningFor(index);
    try {
      const { ok, name, remaining, reason } = await send({ ...reportOf(close), index });
      if (ok) showToast.success(whatsappOpened(name, remaining), 8_000);
      else showToast.error(reason || "WhatsApp could not be opened.");
    } catch (error) {
      showFailure(error, "WhatsApp report could not be prepared. Retry from Day Close.");
    }
    setOpeningFor(null);
  };

  /** After a close; nobody waits for it. On WhatsApp the first recipient's chat opens, the others by hand. */
  const sendAfterClose = (close: ClosedDay) => {
    void emailReport(close, true);
    if (channels?.whatsapp.length) setTimeout(() => void whatsappReport(close, 0), WHATSAPP_DELAY_MS);
  };

  return { channels, isEmailing, openingFor, emailReport, whatsappReport, sendAfterClose };
}

export type DayReports = ReturnType<typeof useDayReports>;

function whatsappOpened(name = "", remaining = 0): string {
  const next = remaining === 0 ? "" : " Then send it to the next number from Day Close.";
  return `WhatsApp opened for ${name}. Review the report preview (Ctrl+V if missing) — press Enter to send.${next}`;
}
