/*
 * Draws two grids of tiles, one for the contact details of a worker and one for the web and social
 * links. In both, a value is first turned into an address by a link helper; when the helper gives
 * one the tile is a link, otherwise the same tile shows the value as plain text. Empty values
 * leave no tile. The inside of a tile is shared, so both grids look alike.
 */
import { linkHostLabel } from '#core/routing/readableAddress.ts';
import { linkAddress, mailLink, phoneLink } from '#core/routing/writtenLinks.ts';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { cx } from '#ui/cx.ts';
import {
  AppIcon,
  CameraIcon,
  ExternalIcon,
  type Icon,
  JobsIcon,
  LinkIcon,
  MailIcon,
  MusicIcon,
  PeopleIcon,
  PhoneIcon,
  SecurityIcon,
  WebsiteIcon,
} from '#ui/icons.ts';
import type { ContactInfo, SocialLinks } from '../page/profile.records.ts';
import { labelOf, socialLinkLabels } from './sections.records.ts';

const tile = 'flex min-h-14 items-center gap-3 rounded-md bg-sunken px-3 py-2';

/**
 * The order here is the order on screen. `as const` keeps each `key` a literal, which lets
 * `contacts[key]` be checked against the fields of `ContactInfo`.
 */
const channels = [
  { key: 'email', label: 'Mail', icon: MailIcon, linkOf: mailLink },
  { key: 'pec', label: 'PEC', icon: SecurityIcon, linkOf: mailLink },
  { key: 'phone', label: 'Cell.', icon: AppIcon, linkOf: phoneLink },
  { key: 'landline_phone', label: 'Fisso', icon: PhoneIcon, linkOf: phoneLink },
] as const;

/**
 * A key that is not listed gives undefined, and the tile then falls back to the general link icon.
 */
const linkIcons = new Map([
  ['website', WebsiteIcon],
  ['linkedin', JobsIcon],
  ['instagram', CameraIcon],
  ['facebook', PeopleIcon],
  ['tiktok', MusicIcon],
]);

export function ContactsBody({ contacts }: { contacts: ContactInfo }) {
  return (
    <div className="grid grid-cols-1 gap-2 sm:grid-cols-2">
      {channels.map(({ key, label, icon, linkOf }) => {
        const value = contacts[key];
        if (!value) return null;
        const entry = <Entry {...{ icon, label, value }} />;
        const href = linkOf(value);
        return href ? (
          <a key={key} href={href} className={cx(tile, 'ql-press')}>
            {entry}
          </a>
        ) : (
          <div key={key} className={tile}>
            {entry}
          </div>
        );
      })}
      {contacts.contact_notes && (
        <p className="col-span-full pt-1 wrap-anywhere whitespace-pre-line text-muted">
          {contacts.contact_notes}
        </p>
      )}
    </div>
  );
}

/**
 * Goes through whatever keys the record has, in the record's own order, so a network without a
 * label or icon still appears, under its raw key.
 */
export function LinksBody({ links }: { links: SocialLinks }) {
  return (
    <div className="grid grid-cols-1 gap-2 sm:grid-cols-2">
      {Object.entries(links).map(([key, value]) => {
        if (!value) return null;
        // Gives nothing for a value that cannot be opened as a web address, such as
        // "javascript:alert(1)" in the tests. The value is then shown as text and not linked.
        const href = linkAddress(key, value, 'worker');
        const look = cx(tile, key === 'website' && 'col-span-full');
        // A linked tile names the address through `linkHostLabel`; an unlinked one shows what the
        // worker wrote.
        const entry = (
          <Entry
            icon={linkIcons.get(key) ?? LinkIcon}
            label={labelOf(socialLinkLabels, key)}
            value={href ? linkHostLabel(href) : value}
          />
        );
        return href ? (
          <Pressable key={key} href={href} className={cx(look, 'ql-press')}>
            {entry}
            <ExternalIcon className="size-4 shrink-0 text-muted" />
          </Pressable>
        ) : (
          <div key={key} className={look}>
            {entry}
          </div>
        );
      })}
    </div>
  );
}

/**
 * Returns a fragment, since the caller supplies the tile around it as a link or a `div`. The blank
 * between the two spans keeps label and value apart when the tile is read as one text.
 */
function Entry({ icon: Icon, label, value }: { icon: Icon; label: string; value: string }) {
  return (
    <>
      <Icon className="shrink-0 text-muted" />
      <span className="min-w-0 grow">
        <span className="block text-xs text-muted">{label}</span>{' '}
        <span className="block font-semibold wrap-anywhere">{value}</span>
      </span>
    </>
  );
}
