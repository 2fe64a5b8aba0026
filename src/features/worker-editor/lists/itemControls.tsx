/*
 * Supplies the building blocks for the item forms: a card with a delete button, and fields tied to
 * one property of one item. An ItemProps bundle travels through them as `of`, carrying the item,
 * its position and the shared actions. A field reads its value from the item and reports an edit
 * through updateItem with that position and only the changed properties. Nothing here keeps state,
 * so what is shown follows the item passed in.
 */
import type { ComponentProps, ReactNode } from 'react';
import type { DocumentSection } from '#features/worker-profile/sections/sections.records.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { Switch } from '#ui/forms/Switch.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { DeleteIcon } from '#ui/icons.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import type { MediaPolicy, MediaReference } from '#features/profile/images/profileMedia.records.ts';
import {
  isEarlier,
  type Item,
  monthFromTyped,
  toYearMonth,
  uniqueWithFirst,
} from './items.records.ts';

export interface Attachment extends MediaReference {
  type: 'image' | 'document';
  title: string;
}

/** The same functions at every render, so that a keystroke draws one item and not the list. */
export interface ItemActions {
  /**
   * `change` holds only the properties that differ, for example { level: 'base' }, so the receiver
   * has to merge it into the item and not replace the item with it.
   */
  updateItem(index: number, change: Item): void;
  removeItem(index: number): void;
  uploadFile(
    list: DocumentSection,
    index: number,
    target: 'file_urls' | 'image_url',
    file: File,
  ): void;
  onPreview(attachment: Attachment): void;
}

export interface ItemProps {
  item: Item;
  /**
   * The actions address an item by this position, so it must match the item's current place in the
   * list.
   */
  index: number;
  actions: ItemActions;
  mediaPolicy: MediaPolicy;
}

interface CardProps {
  of: ItemProps;
  title: string;
  subtitle: string;
  children: ReactNode;
}

export function StructuredItemCard({ of, title, subtitle, children }: CardProps) {
  return (
    <Card as="li" aria-label={title} className="flex flex-col gap-3">
      <header className="-mt-1 -mr-2 flex items-center gap-2">
        <div className="min-w-0 grow">
          <h4 className="truncate font-semibold">{title}</h4>
          <p className="truncate text-xs text-muted">{subtitle}</p>
        </div>
        <IconButton
          icon={DeleteIcon}
          tone="red"
          label="Elimina elemento"
          onClick={() => of.actions.removeItem(of.index)}
        />
      </header>
      {children}
    </Card>
  );
}

/**
 * Grid children do not shrink below their content by default. The min-w-0 on each child keeps a
 * long value from widening its column.
 */
export const Pair = ({ children }: { children: ReactNode }) => (
  <div className="grid gap-3 *:min-w-0 xs:grid-cols-2">{children}</div>
);

/**
 * Keeps the names of properties that can hold any string. A boolean such as `current` drops out,
 * so binding a text field to it does not compile.
 */
type TextName = { [K in keyof Item]-?: string extends Item[K] ? K : never }[keyof Item];
type Bound<Props> = Omit<Props, 'name'> & { of: ItemProps; name: TextName };

/**
 * A missing property becomes '', which keeps the input controlled from the first render on.
 */
export const bind = ({ item, index, actions }: ItemProps, name: TextName) => ({
  value: String(item[name] ?? ''),
  onChange: ({ target }: { target: { value: string } }) =>
    actions.updateItem(index, { [name]: target.value }),
});

/**
 * The order of the spreads counts: a caller may override autoComplete and maxLength, but never the
 * bound value and handler.
 */
export function ItemField({ of, name, ...field }: Bound<ComponentProps<typeof Field>>) {
  return <Field autoComplete="off" maxLength={300} {...field} {...bind(of, name)} />;
}

type MonthProps = Pick<ComponentProps<typeof Field>, 'label' | 'disabled' | 'fault'>;

export function MonthField({ of, name, ...field }: Bound<MonthProps>) {
  // Takes only the value from bind, because a typed month has to pass through monthFromTyped
  // before it is stored.
  const { value } = bind(of, name);
  // Where the browser has no month field it shows a text field, which must keep half a date.
  const shown = toYearMonth(value) || value;
  return (
    <Field
      {...field}
      type="month"
      placeholder="AAAA-MM"
      value={shown}
      onChange={({ target }) =>
        of.actions.updateItem(of.index, { [name]: monthFromTyped(target.value) })
      }
    />
  );
}

export function DescriptionField({ of, placeholder }: { of: ItemProps; placeholder: string }) {
  return (
    <TextArea
      label="Descrizione"
      rows={4}
      maxLength={4000}
      placeholder={placeholder}
      {...bind(of, 'description')}
    />
  );
}

interface LevelProps {
  of: ItemProps;
  label?: string;
  options: readonly string[];
  /** Without one, an item that has no level shows the middle one. */
  placeholder?: string;
}

/**
 * The 'intermedio' shown for a missing level is display only: the item changes when the user makes
 * a choice. The current value is passed along with the options, so a stored level outside them can
 * still be shown.
 */
export function LevelSelect({ of, label = 'Livello', options, placeholder }: LevelProps) {
  const { value: level, onChange } = bind(of, 'level');
  const value = level || (placeholder ? '' : 'intermedio');
  return (
    <Select label={label} value={value} onChange={onChange}>
      {placeholder && <option value="">{placeholder}</option>}
      {uniqueWithFirst(value, options).map((option) => (
        <option key={option}>{option}</option>
      ))}
    </Select>
  );
}

/**
 * Switching `current` on clears end_date in the same update, so an ongoing item keeps no end.
 * Switching it off changes the flag alone, and the earlier end does not come back. An end before
 * the start is flagged on the end field, not corrected.
 */
export function PeriodFields({ of, ongoing }: { of: ItemProps; ongoing: string }) {
  const { item, index, actions } = of;
  return (
    <>
      <Pair>
        <MonthField of={of} name="start_date" label="Inizio" />
        <MonthField
          of={of}
          name="end_date"
          label="Fine"
          disabled={item.current}
          fault={isEarlier(item.end_date, item.start_date) && 'Non può precedere l’inizio'}
        />
      </Pair>
      <Switch
        label={ongoing}
        className="-my-2"
        checked={item.current === true}
        onCheckedChange={(current) =>
          actions.updateItem(index, current ? { current, end_date: '' } : { current })
        }
      />
    </>
  );
}
