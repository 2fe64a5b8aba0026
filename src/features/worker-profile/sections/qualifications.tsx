/*
 * Draws the bodies of the languages, education and certifications sections. Each takes a list of
 * items; education also takes the overall level of the worker, which stands in for the list when
 * that is empty. Education is sorted with the newest first, while languages and certifications
 * keep the order they come in. Education and certifications pass each item on to the document
 * buttons, with a section name and a readable base name.
 */
import { cx } from '#ui/cx.ts';
import { PlaceIcon, VerifiedIcon } from '#ui/icons.ts';
import type { CertificationItem, EducationItem, LanguageItem } from '../page/profile.records.ts';
import { DocumentButtons, type RenderDocuments } from './DocumentButtons.tsx';
import { SectionChip, SectionRows } from './kit.tsx';
import {
  educationLevelLabels,
  itemPeriod,
  labelOf,
  monthLabel,
  newestFirst,
} from './sections.records.ts';

interface Listed<Item> {
  items: readonly Item[];
  renderDocuments?: RenderDocuments | undefined;
}

/**
 * A language without a level, or with an empty one, shows a dash, so the right column is never
 * blank.
 */
export function LanguagesBody({ items }: Listed<LanguageItem>) {
  return (
    <ul className="grid gap-2 sm:grid-cols-2">
      {items.map(({ id, name, level }, index) => (
        <li
          key={id ?? index}
          className="flex justify-between gap-3 rounded-md bg-sunken p-3 wrap-anywhere"
        >
          <span className="font-semibold">{name}</span>
          <span className="text-right text-muted">{level || '—'}</span>
        </li>
      ))}
    </ul>
  );
}

/**
 * `level` is the code for the worker's education as a whole, apart from the level that each item
 * may have.
 */
export function EducationBody(props: Listed<EducationItem> & { level: string }) {
  const { items, renderDocuments } = props;
  // A code outside the table is shown as written, and an empty one stays empty, which lets the
  // fallback further down go on to its next choice.
  const highest = labelOf(educationLevelLabels, props.level);
  // A worker may have stated a level and listed no schools; the level is then the whole content:
  // "laurea_magistrale" reads "Laurea magistrale".
  if (items.length === 0)
    return <p className="rounded-md bg-sunken p-3 font-semibold">{highest}</p>;
  return (
    <SectionRows>
      {newestFirst(items).map((item) => {
        // The position in the stored list, not in the sorted one. Sorting copies the array but
        // keeps the same objects, which is why `indexOf` finds them.
        const index = items.indexOf(item);
        // The item's own level comes first; the overall level is lent only to the first stored
        // item. With "diploma" and two items without a level, the first stored reads "Diploma" and
        // the other "Titolo di studio", even if the dates put the other one on top.
        const level = item.level || (index === 0 && highest) || 'Titolo di studio';
        // Null when the item has no dates and is not current; the chip is then left out, and with
        // no grade or place either, the row of chips is hidden.
        const period = itemPeriod(item);
        return (
          <li key={item.id ?? index} className="flex flex-col gap-2">
            <div>
              <p className="text-xs font-semibold text-accent">{level}</p>
              {item.title && <h3 className="font-semibold">{item.title}</h3>}
              <p className="text-muted">{item.school}</p>
            </div>
            <p className="flex flex-wrap gap-1.5 empty:hidden">
              {item.grade && <SectionChip>Voto: {item.grade}</SectionChip>}
              {item.location && <SectionChip icon={PlaceIcon}>{item.location}</SectionChip>}
              {period && <SectionChip>{period}</SectionChip>}
            </p>
            <DocumentButtons
              {...{ item, renderDocuments }}
              section="education"
              baseName={item.title || level}
            />
          </li>
        );
      })}
    </SectionRows>
  );
}

/**
 * The verified mark is an icon, so a text for screen readers goes with it. The three facts stand
 * in a grid that disappears when none of them has a value.
 */
export function CertificationsBody({ items, renderDocuments }: Listed<CertificationItem>) {
  return (
    <SectionRows>
      {items.map((item, index) => (
        <li key={item.id ?? index} className="flex flex-col gap-2">
          <div className="flex items-start justify-between gap-3">
            <div className="min-w-0">
              <h3 className="font-semibold">{item.title}</h3>
              <p className="text-muted">{item.issuer}</p>
            </div>
            {item.verified && (
              <span className="shrink-0 text-green-ink">
                <VerifiedIcon />
                <span className="sr-only">Verificata</span>
              </span>
            )}
          </div>
          <div className="grid grid-cols-2 gap-1 text-xs empty:hidden">
            <Fact label="Rilascio:" value={monthLabel(item.date)} />
            <Fact label="Scadenza:" value={monthLabel(item.expiry_date)} />
            <Fact label="ID credenziale:" value={item.credential_id} wide />
          </div>
          <DocumentButtons
            {...{ item, renderDocuments }}
            section="certifications"
            baseName={item.title || 'Certificazione'}
          />
        </li>
      ))}
    </SectionRows>
  );
}

/**
 * Returns nothing for null and for the empty text alike. The second matters because `monthLabel`
 * gives '' for a missing date, and a label with no value would otherwise remain. `wide` gives a
 * value both columns.
 */
function Fact(props: { label: string; value: string | null | undefined; wide?: boolean }) {
  if (!props.value) return null;
  return (
    <p className={cx(props.wide && 'col-span-2')}>
      <span className="text-muted">{props.label}</span> {props.value}
    </p>
  );
}
