/*
 * Draws the menu's sections as an accordion and reports the chosen item to its parent, without
 * navigating itself. MenuAccordion alone holds which section is open; each Section gets a flag and
 * a toggle, and each Entry turns a click into onChoose. Closed sections stay in the document, so
 * opening one only changes its styles and its inert state.
 */
import { useId, useState } from 'react';
import { cx } from '#ui/cx.ts';
import { ExpandIcon, NextIcon } from '#ui/icons.ts';
import { menuIconKeys, pageIcons } from './menuIcons.ts';
import type { MenuItem, MenuSection } from './menus.ts';

interface MenuAccordionProps {
  /**
   * Titles serve as React keys, as do labels within a section, so both have to be unique at their
   * level.
   */
  sections: readonly MenuSection[];
  /**
   * Disables the entries but not the headings, so sections can still be opened and closed
   * meanwhile.
   */
  busy: boolean;
  onChoose: (item: MenuItem) => void;
}

/** One section open at a time, the first one to begin with. */
export function MenuAccordion({ sections, busy, onChoose }: MenuAccordionProps) {
  // Null means that all are closed. With section 0 open, a click on section 2 stores 2 and thereby
  // closes 0; a second click on 2 stores null.
  const [openIndex, setOpenIndex] = useState<number | null>(0);
  return (
    <div className="mx-auto w-full max-w-lg px-4 pb-4">
      {sections.map((section, index) => (
        <Section
          key={section.title}
          section={section}
          open={index === openIndex}
          onToggle={() => setOpenIndex(index === openIndex ? null : index)}
          busy={busy}
          onChoose={onChoose}
        />
      ))}
    </div>
  );
}

interface SectionProps extends Omit<MenuAccordionProps, 'sections'> {
  section: MenuSection;
  open: boolean;
  onToggle: () => void;
}

function Section({ section, open, onToggle, busy, onChoose }: SectionProps) {
  // Ties the heading's button to its panel through aria-controls, with an id that stays unique if
  // several menus are mounted.
  const panelId = useId();
  // The closed panel is kept because the animation runs between grid rows of 0fr and 1fr. It is
  // merely invisible then, so inert is needed to keep its buttons from the keyboard and from
  // screen readers.
  return (
    <section className="border-b border-line last:border-0">
      <h3>
        <button
          type="button"
          aria-expanded={open}
          aria-controls={panelId}
          onClick={onToggle}
          className={cx(
            'flex min-h-13 w-full items-center justify-between gap-3 px-2 text-left text-base font-semibold',
            section.danger && 'text-danger',
          )}
        >
          {section.title}
          <ExpandIcon
            className={cx(
              'shrink-0 text-muted transition-transform duration-240 ease-out',
              open && 'rotate-180',
            )}
          />
        </button>
      </h3>
      <div
        id={panelId}
        inert={!open}
        className={cx(
          'grid transition-[grid-template-rows,opacity] duration-[320ms,200ms] ease-out',
          open ? 'grid-rows-[1fr]' : 'grid-rows-[0fr] opacity-0',
        )}
      >
        <ul className="min-h-0 overflow-hidden">
          {section.items.map((item) => (
            <li key={item.label} className="last:pb-3">
              <Entry
                item={item}
                danger={section.danger === true || item.action === 'logout'}
                disabled={busy || item.disabled === true}
                onChoose={onChoose}
              />
            </li>
          ))}
        </ul>
      </div>
    </section>
  );
}

interface EntryProps {
  item: MenuItem;
  /**
   * True for the whole of a danger section, and for the logout entry in any section.
   */
  danger: boolean;
  disabled: boolean;
  onChoose: (item: MenuItem) => void;
}

function Entry({ item, danger, disabled, onChoose }: EntryProps) {
  // The page's own icon wins; the item's icon key is used when it has no page or its page has no
  // icon.
  const Icon = pageIcons[item.page ?? ''] ?? menuIconKeys[item.icon];
  // The note below the label depends on the item's own flag and not on disabled, so a busy menu
  // locks its entries without calling them unfinished.
  return (
    <button
      type="button"
      disabled={disabled}
      onClick={() => onChoose(item)}
      className={cx(
        'ql-press flex min-h-[50px] w-full items-center gap-3 rounded-md px-2 text-left hover:bg-sunken',
        danger && 'text-danger',
      )}
    >
      <Icon className={cx('size-5 shrink-0', !danger && 'text-muted')} />
      <span className="min-w-0 grow">
        <span className="block truncate">{item.label}</span>
        {item.disabled && <span className="block text-xs text-muted">In preparazione</span>}
      </span>
      <NextIcon className="size-4 shrink-0 text-muted" />
    </button>
  );
}
