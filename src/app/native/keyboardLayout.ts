import { editableSelector } from '#core/page/editable.ts';
import { keyboard } from '#core/native/keyboard.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { pixels } from './safeArea.ts';

const editors =
  '.worker-editor-dialog, .worker-structured-dialog, .worker-agenda-dialog, .worker-cv-studio, .job-publication-shell';
const scrolls = new Set(['auto', 'scroll', 'overlay']);

/** The action bar stands lifted over the keyboard, with a little air above it. */
const barHeight = 76;
const topMargin = 16;
const spare = 12;

let height = 0;

/** The web view keeps its size, so the page itself must keep its editors above the keyboard. */
export function setKeyboardState(isOpen: boolean, reported: unknown = 0): void {
  height = isOpen ? pixels(reported) : 0;
  const root = document.documentElement;
  root.dataset.nativeKeyboardOpen = String(isOpen);
  root.style.setProperty('--quillorant-keyboard-height', `${height}px`);
  if (isOpen) layOutEditor();
  else setEditorSpace(0, 0, 0);
  sendWindowEvent('vesk:native-keyboard-change', { isOpen, keyboardHeight: height });
}

/** Twice, since the dialog may change its own size when the keyboard comes. */
function layOutEditor(): void {
  const run = () => {
    makeRoom();
    showFocusedField();
  };
  requestAnimationFrame(run);
  setTimeout(run, 180);
}

function setEditorSpace(overlap: number, shift: number, reserve: number): void {
  const { style } = document.documentElement;
  style.setProperty('--quillorant-editor-keyboard-overlap', `${overlap}px`);
  style.setProperty('--quillorant-editor-keyboard-shift', `${shift}px`);
  style.setProperty('--quillorant-editor-scroll-reserve', `${reserve}px`);
}

/** The one that is typed in: another may lie under it, or wait in a hidden page. */
const openEditor = () =>
  document.activeElement?.closest(editors) ?? document.querySelector(editors);

function makeRoom(): void {
  const editor = openEditor();
  if (!editor || !height) {
    setEditorSpace(0, 0, 0);
    return;
  }
  const covered = editor.getBoundingClientRect().bottom - (innerHeight - height);
  const overlap = editor.matches('.job-publication-shell')
    ? height
    : Math.min(height, Math.max(0, covered));
  setEditorSpace(overlap, Math.min(4, overlap) - overlap, overlap + 56);
}

function showFocusedField(): void {
  const field = document.activeElement;
  if (!height || !field?.matches(editableSelector)) return;
  const editor = field.closest(editors);
  const { top, bottom } = field.getBoundingClientRect();
  if (!editor) {
    // The style sheets give pages and dialogs the room for it.
    if (bottom > innerHeight - height) field.scrollIntoView({ block: 'nearest' });
    return;
  }
  const lowest = innerHeight - height - barHeight;
  const hidden =
    bottom > lowest ? bottom - lowest + spare : top < topMargin ? -(topMargin - top + spare) : 0;
  if (Math.abs(hidden) >= 1) scrollerOf(field, editor).scrollTop += hidden;
}

function scrollerOf(field: Element, editor: Element): Element {
  for (let box = field.parentElement; box; box = box.parentElement) {
    if (scrolls.has(getComputedStyle(box).overflowY) && box.scrollHeight > box.clientHeight) {
      return box;
    }
  }
  return editor;
}

export async function startKeyboard(): Promise<void> {
  await keyboard.setResizeMode({ mode: 'none' });
  await keyboard.setScroll({ isDisabled: false });
  await keyboard.addListener('keyboardWillShow', (info) => {
    setKeyboardState(true, info.keyboardHeight);
  });
  await keyboard.addListener('keyboardWillHide', () => setKeyboardState(false));
  await keyboard.addListener('keyboardDidHide', () => setKeyboardState(false));
  document.addEventListener('focusin', () => height > 0 && layOutEditor(), true);
  setKeyboardState(false);
}
