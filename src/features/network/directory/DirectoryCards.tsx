/*
 * Draws one search hit, a worker or a company, as a list item whose body is a single press target
 * that runs `onOpen`. Both cards read a row of the directory search, fill a missing name with a
 * general word and leave out elements whose field is null or empty, so a sparse row gives a
 * shorter card and no blank lines. They share the small pieces for name and place and the lookup
 * that turns a sector code into its label. No state is held here: the list that renders a card
 * decides what opening it means.
 */
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { ExternalIcon, PlaceIcon, SuccessIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { directoryCategories } from './directory.records.ts';
import type { PublicCompanyIdentity, PublicWorkerIdentity } from './publicSearch.records.ts';

interface CardProps<Row> {
  row: Row;
  /**
   * Takes no argument, so the list has to bind the row itself when it makes this callback.
   */
  onOpen(): void;
}

const body = 'ql-row flex w-full grow flex-col items-start gap-2 p-4 text-left';
/**
 * Only the table's own keys count, so a code such as `constructor` is shown as it stands and does
 * not reach an inherited member. `edilizia` becomes `Edilizia`, while a sector missing from the
 * table keeps its raw text.
 */
const sectorName = (sector: string) =>
  Object.hasOwn(directoryCategories, sector) ? directoryCategories[sector] : sector;

/**
 * At most three categories get a chip and the rest become a number: five categories give three
 * chips and `+2`. `available` wins over `available_contract` when both are set, so only one pill
 * appears.
 */
export function WorkerDirectoryCard({ row, onOpen }: CardProps<PublicWorkerIdentity>) {
  const { full_name, alias, job_title, bio, categories, available, available_contract } = row;
  return (
    <Card as="li" flush className="flex">
      <Pressable className={body} onClick={onOpen}>
        <span className="flex w-full items-center gap-3">
          <AvatarImage
            identity={row}
            src={row.profile_image}
            name={full_name || '?'}
            label=""
            initialsLimit={1}
            size={52}
          />
          <Name name={full_name || 'Professionista'} alias={alias} />
        </span>
        {job_title && <span className="font-semibold">{job_title}</span>}
        <Place name={row.location} />
        {bio && <span className="line-clamp-2 text-muted">{bio}</span>}
        <span className="flex max-w-full flex-wrap gap-1.5">
          <Chip tone="sky">{row.professional_label || 'Lavoratore'}</Chip>
          {categories.slice(0, 3).map((category) => (
            <Chip key={category}>{sectorName(category)}</Chip>
          ))}
          {categories.length > 3 && <Chip>+{categories.length - 3}</Chip>}
        </span>
        {(available || available_contract) && (
          <StatusPill tone="green" className="mt-auto">
            {available ? 'Disponibile ora' : 'Aperto a collaborazioni'}
          </StatusPill>
        )}
      </Pressable>
    </Card>
  );
}

/**
 * The website button is a sibling of the `Pressable`, not a child, so a click on it does not
 * bubble into `onOpen`. `employee_count` is text, which means that `'0'` would still get a chip
 * while null or an empty string gets none.
 */
export function CompanyDirectoryCard({ row, onOpen }: CardProps<PublicCompanyIdentity>) {
  const { name, alias, description, industry, employee_count, website } = row;
  return (
    <Card as="li" flush className="flex flex-col">
      <Pressable className={body} onClick={onOpen}>
        <span className="flex w-full items-center gap-3">
          <AvatarImage identity={row} src={row.logo_url} type="company" size={52} />
          <Name name={name || 'Azienda'} alias={alias} />
          {row.is_verified && (
            <StatusPill tone="sky" icon={SuccessIcon}>
              Verificata
            </StatusPill>
          )}
        </span>
        <Place name={row.city} />
        {description && <span className="line-clamp-3 text-muted">{description}</span>}
        {(industry || employee_count) && (
          <span className="flex max-w-full flex-wrap gap-1.5">
            {industry && <Chip>{sectorName(industry)}</Chip>}
            {employee_count && <Chip>{employee_count}</Chip>}
          </span>
        )}
      </Pressable>
      {website && (
        <div className="border-t border-line p-1.5">
          <Button variant="plain" size="sm" icon={ExternalIcon} href={website}>
            Visita sito web
          </Button>
        </div>
      )}
    </Card>
  );
}

/**
 * `min-w-0` lets this flex item shrink below the width of its text; without it `truncate` would
 * not cut a long name and the pill beside it would be pushed out.
 */
function Name({ name, alias }: { name: string; alias: string | null }) {
  return (
    <span className="min-w-0 grow">
      <span className="block truncate text-base font-semibold">{name}</span>
      {alias && <span className="block truncate text-muted">@{alias}</span>}
    </span>
  );
}

function Place({ name }: { name: string | null }) {
  // An empty string ends here as well as null, so the icon never stands without a place next to
  // it.
  if (!name) return null;
  return (
    <span className="flex max-w-full items-center gap-1.5 text-muted">
      <PlaceIcon className="size-4 shrink-0" />
      <span className="truncate">{name}</span>
    </span>
  );
}
