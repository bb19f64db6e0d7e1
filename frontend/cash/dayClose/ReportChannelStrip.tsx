/*
 * Shows, with an icon and a tooltip for each channel, whether the day's report can go out by
 * e-mail and WhatsApp. If the server does the sending, a line of text replaces the e-mail icon,
 * and WhatsApp appears just when it has recipients. Otherwise both icons are shown, an admin gets
 * a link to the settings, and a warning follows if neither channel works.
 */
import { type LucideIcon, Mail, MessageCircle } from "lucide-react";
import { Link } from "react-router";
import { useAuth } from "../../core/auth";
import { classes } from "../../kit";
import type { ReportChannels } from "./useDayReports";

const NO_WHATSAPP = "WhatsApp reports are OFF or have no valid number. Set them up in Settings → Day Close Reports.";

/** Whether the owner will get the day's report, before the day is closed. */
export function ReportChannelStrip({ channels }: { channels: ReportChannels }) {
  const { isSentByServer, isEmailOn, emailProblem, whatsapp } = channels;
  const isAdmin = useAuth().user?.role === "admin";
  const names = whatsapp.map(({ name }) => name).join(" and ");
  const onWhatsApp = whatsapp.length > 0;
  const whatsappChannel = (
    <Channel
      icon={MessageCircle}
      label="WhatsApp reports"
      works={onWhatsApp}
      note={
        onWhatsApp
          ? `WhatsApp reports are ready for ${names}. WhatsApp opens on this PC (the first time, scan its QR code).`
          : NO_WHATSAPP
      }
    />
  );
  // Here emailProblem is printed as plain muted text, without judging whether e-mail works.
  if (isSentByServer) {
    return (
      <div className="flex flex-wrap items-center gap-2">
        {onWhatsApp && whatsappChannel}
        <p className="text-sm text-muted">{emailProblem}</p>
      </div>
    );
  }
  // An empty emailProblem means that e-mail works. The warning adds the particular problem just
  // when e-mail is switched on.
  return (
    <div className="flex flex-wrap items-center gap-2">
      <Channel
        icon={Mail}
        label="Email reports"
        works={!emailProblem}
        note={emailProblem || "Email reports are ready: the report is emailed when the day closes."}
      />
      {whatsappChannel}
      {isAdmin && (
        <Link to="/settings?tab=email" className="font-semibold text-accent hover:underline">
          Settings
        </Link>
      )}
      {emailProblem && !onWhatsApp && (
        <p className="text-sm text-warn">
          Neither email nor WhatsApp is working, so the day report will not be sent. Hover an icon to see what to fix.
          {isEmailOn && ` ${emailProblem}`}
        </p>
      )}
    </div>
  );
}

interface ChannelProps {
  icon: LucideIcon;
  label: string;
  works: boolean;
  note: string;
}

/**
 * The icon is hidden from screen readers, so the label has to carry the channel, its state and the
 * note.
 */
function Channel({ icon: Icon, label, works, note }: ChannelProps) {
  return (
    <span
      role="img"
      title={note}
      aria-label={`${label}: ${works ? "ready" : "not working"}. ${note}`}
      className={classes("report-channel", !works && "report-channel-off")}
    >
      <Icon size={17} aria-hidden />
    </span>
  );
}
