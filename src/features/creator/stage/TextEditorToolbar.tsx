/*
 * Renders the tools for styling one text: a row of choices for the open panel above a row of tabs
 * that picks the panel. The text itself is not held here. Every choice reports a partial change
 * through onChange, or a whole layout through onLayout, and the pressed state is read back from
 * the props, so a press shows only once the parent passes the new text down. The open panel is the
 * one piece of local state.
 */
import { type ComponentProps, type ReactNode, useState } from 'react';
import { storyTextFonts } from '#features/ephemeral/presentation/storyText.records.ts';
import { cx } from '#ui/cx.ts';
import { vibrate } from '#ui/haptics.ts';
import { AddIcon, ColourIcon, EffectIcon } from '#ui/icons.ts';
import type { OverlayChange, TextOverlay } from './overlays.records.ts';
import {
  textBackgroundStyles,
  textColours,
  textEffects,
  textEmphases,
  textFonts,
  type TextLayout,
  textLayouts,
  textTemplates,
} from './textStyles.records.ts';

interface TextEditorToolbarProps {
  text: TextOverlay;
  /**
   * Compared by identity with the entries of textLayouts, so the parent has to hand back the very
   * object it got from onLayout; an equal copy would show no layout as pressed. Null presses none.
   */
  layout: TextLayout | null;
  /**
   * Gets only the members that change, such as { bold: true }, to be merged into the text.
   */
  onChange(change: OverlayChange): void;
  onLayout(layout: TextLayout): void;
}

/**
 * A tab has a label only where its sign does not explain itself, as with an icon or the lone B;
 * the others are named to screen readers by their visible sign.
 */
const tabs = [
  { id: 'font', sign: 'Aa' },
  { id: 'colour', sign: <ColourIcon />, label: 'Colore' },
  { id: 'style', sign: 'B', label: 'Stile' },
  { id: 'layout', sign: 'Layout' },
  { id: 'background', sign: 'BG' },
  { id: 'effect', sign: <EffectIcon />, label: 'Effetto' },
  { id: 'template', sign: 'Template' },
] as const;
type Panel = (typeof tabs)[number]['id'];

/**
 * Without chosen, React leaves aria-pressed out, which makes the button a plain command instead of
 * a toggle; the templates use it so. The className stands after the spread, so one passed by a
 * caller is overwritten, while type and aria-pressed stand before it and can be replaced.
 */
function Choice({ chosen, ...button }: ComponentProps<'button'> & { chosen?: boolean }) {
  return (
    <button
      type="button"
      aria-pressed={chosen}
      {...button}
      className="ql-press h-9 min-w-11 shrink-0 rounded-full bg-white/15 px-3.5 font-semibold aria-pressed:bg-white aria-pressed:text-black"
    />
  );
}

function Colours({ text, onChange }: TextEditorToolbarProps) {
  // Shared by the preset buttons and the free colour label. Its relative position matters for the
  // label: the transparent colour input is stretched over it and takes the clicks. That input
  // accepts only #rrggbb, hence the slice to seven characters, which turns #ffffff80 into #ffffff.
  const swatch = 'ql-press relative size-9 shrink-0 rounded-full border-2 border-white/70';
  return (
    <>
      {textColours.map((color) => (
        <button
          key={color}
          type="button"
          aria-label={`Colore ${color}`}
          aria-pressed={color === text.color}
          className={cx(
            swatch,
            'aria-pressed:outline-2 aria-pressed:-outline-offset-6 aria-pressed:outline-accent',
          )}
          style={{ background: color }}
          onClick={() => onChange({ color })}
        />
      ))}
      <label className={cx(swatch, 'grid place-items-center')}>
        <AddIcon />
        <input
          type="color"
          aria-label="Altro colore"
          value={text.color.slice(0, 7)}
          className="absolute inset-0 size-full cursor-pointer opacity-0"
          onChange={({ target }) => onChange({ color: target.value })}
        />
      </label>
    </>
  );
}

export function TextEditorToolbar(props: TextEditorToolbarProps) {
  const { text, onChange } = props;
  const [panel, setPanel] = useState<Panel>('font');

  // Builds a panel in which one id of a member is chosen, in the order of the labels record. The
  // types do not tie the two arguments together, so labels must be the record that belongs to the
  // member. For fonts each choice is drawn in its own typeface as a sample.
  const choicesOf = (member: 'font' | 'bgStyle' | 'fx', labels: Record<string, string>) =>
    Object.entries(labels).map(([id, label]) => (
      <Choice
        key={id}
        chosen={text[member] === id}
        style={member === 'font' ? { fontFamily: storyTextFonts[id as TextOverlay['font']] } : {}}
        onClick={() => onChange({ [member]: id })}
      >
        {label}
      </Choice>
    ));

  // The Record type makes a tab without a panel a type error. All panels are described on each
  // render, but only the open one is mounted. Emphases toggle independently, so a bold text sends
  // { bold: false } and keeps its italics, whereas a template replaces the whole content.
  const panels: Record<Panel, ReactNode> = {
    font: choicesOf('font', textFonts),
    colour: <Colours {...props} />,
    style: textEmphases.map(({ member, sign, label }) => (
      <Choice
        key={member}
        aria-label={label}
        chosen={text[member]}
        onClick={() => onChange({ [member]: !text[member] })}
      >
        {sign}
      </Choice>
    )),
    layout: textLayouts.map((layout) => (
      <Choice
        key={layout.id}
        chosen={layout === props.layout}
        onClick={() => props.onLayout(layout)}
      >
        {layout.label}
      </Choice>
    )),
    background: choicesOf('bgStyle', textBackgroundStyles),
    effect: choicesOf('fx', textEffects),
    template: textTemplates.map(({ id, label, text: content }) => (
      <Choice key={id} onClick={() => onChange({ content })}>
        {label}
      </Choice>
    )),
  };

  // One click handler on the wrapper gives the haptic tap for the buttons inside, as their clicks
  // bubble up to it. The key on the scroller remounts it when the panel changes, so a new panel
  // starts unscrolled instead of taking over the old scroll position.
  return (
    <div role="presentation" className="mx-auto max-w-md" onClick={() => vibrate('tap')}>
      <div
        key={panel}
        className="ql-scroller flex min-h-12 items-center gap-2 px-3 pointer-fine:flex-wrap pointer-fine:justify-center pointer-fine:pb-2"
      >
        {panels[panel]}
      </div>
      <div className="ql-scroller mx-3 mt-0.5 flex h-10 rounded-full bg-raised p-0.5">
        {tabs.map((tab) => (
          <button
            key={tab.id}
            type="button"
            aria-label={'label' in tab ? tab.label : undefined}
            aria-pressed={tab.id === panel}
            className="grid shrink-0 grow place-items-center rounded-full px-2 text-xs font-bold aria-pressed:bg-white/15 aria-pressed:text-accent"
            onClick={() => setPanel(tab.id)}
          >
            {tab.sign}
          </button>
        ))}
      </div>
    </div>
  );
}
