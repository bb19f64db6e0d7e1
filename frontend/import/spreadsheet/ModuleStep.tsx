/*
 * Lets somebody choose what kind of records the file holds and offers sample files for it, as the
 * first step before the upload. The choice lives in the wizard; the cards only show it and call
 * back. The account decides which cards there are, and the business type decides which fields they
 * list.
 */
import { DatabaseBackup, FileSpreadsheet, FileText } from "lucide-react";
import { Fragment } from "react";
import { MODULES, moduleFields } from "../../../shared/import/modules";
import { useAuth } from "../../core/auth";
import { useBusinessType } from "../../core/settings";
import { Button, Card, CardFooter } from "../../kit";
import { ChoiceCard } from "../ChoiceCard";
import { downloadSampleCsv, downloadSampleXlsx } from "./sampleFiles";
import type { ImportWizard } from "./useImportWizard";

/** What the file holds. */
export function ModuleStep({ wizard }: { wizard: ImportWizard }) {
  // The module and isAllData are separate values, so a module card counts as chosen only while
  // isAllData is false. Otherwise two cards could be lit at once. The sample buttons go by the
  // module alone.
  const { module, isAllData, chooseModule, chooseAllData, goTo } = wizard;
  // A shared shop gets the Products card alone, and a note on where to bring old records in place
  // of the All Data card.
  const { isShared } = useAuth();
  const business = useBusinessType();
  // Serves only the line of target fields under the cards, where a required field gets a star, as
  // in "Name*, Price". Each card asks for the fields of its own module and sets the required ones
  // in bold.
  const fields = moduleFields(module, business.id);
  return (
    <Card
      title="What are you importing?"
      subtitle="Download the sample file for your module, fill it with your data, then upload it here."
      actions={
        <>
          <Button size="sm" icon={FileText} onClick={() => downloadSampleCsv(module, business)}>
            Download sample CSV
          </Button>
          <Button size="sm" icon={FileSpreadsheet} onClick={() => downloadSampleXlsx(module, business)}>
            Download sample Excel
          </Button>
        </>
      }
    >
      <div className="grid gap-2.5 sm:grid-cols-2 lg:grid-cols-4">
        {(isShared ? (["Products"] as const) : MODULES).map((each) => (
          <ChoiceCard
            key={each}
            title={each}
            isChosen={each === module && !isAllData}
            onChoose={() => chooseModule(each)}
          >
            {/* Products have so many fields that their card would push the others off the screen. */}
            <span className="line-clamp-2">
              {moduleFields(each, business.id).map(({ key, label, required }, index) => (
                <Fragment key={key}>
                  {index > 0 && " • "}
                  {required ? <strong>{label}</strong> : label}
                </Fragment>
              ))}
            </span>
          </ChoiceCard>
        ))}
      </div>
      <div className="my-2.5 grid gap-2.5">
        {isShared ? (
          <p>
            All records of an old shop come into a new and empty one: open Settings → System → Bring existing shop data.
          </p>
        ) : (
          <ChoiceCard icon={DatabaseBackup} title="All Data" isChosen={isAllData} onChoose={chooseAllData}>
            One backup file containing every module at once
          </ChoiceCard>
        )}
        <p className="text-sm text-muted">
          {isAllData
            ? "All Data accepts a single JSON file exported from Backup & Restore — no column mapping required."
            : `Target fields: ${fields.map(({ label, required }) => (required ? `${label}*` : label)).join(", ")}`}
        </p>
      </div>
      <CardFooter>
        <Button variant="main" onClick={() => goTo(2)}>
          Next: Upload File →
        </Button>
      </CardFooter>
    </Card>
  );
}
