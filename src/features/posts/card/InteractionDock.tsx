/*
 * Lays out the controls of a post as a bar whose extras open and close behind a toggle. The
 * expanded state drives the markup, the inert flag and an observer that closes the extras once the
 * bar leaves the screen. The toggle, the Escape key and that observer all close through collapse,
 * which also tells the parent, so that it can close what it opened inside.
 */
import {
  type KeyboardEvent,
  type ReactNode,
  type TransitionEvent,
  useEffect,
  useEffectEvent,
  useId,
  useRef,
  useState,
} from 'react';
import { watchOnScreen } from '#core/page/onScreen.ts';
import { NextIcon } from '#ui/icons.ts';

interface InteractionDockProps {
  like: ReactNode;
  comments: ReactNode;
  repost: ReactNode;
  share?: ReactNode;
  save: ReactNode;
  options: ReactNode;
  onCollapse?: () => void;
}

/** What people do with a post: the usual in sight, the rest behind one press. */
export function InteractionDock(props: InteractionDockProps) {
  const { like, comments, repost, share, save, options, onCollapse } = props;
  /** Null until somebody asks for more: what is behind it is not made before. */
  const [expanded, setExpanded] = useState<boolean | null>(null);
  const extras = useId();
  const bar = useRef<HTMLDivElement>(null);
  const toggle = useRef<HTMLButtonElement>(null);
  // Kept in a ref since nothing drawn depends on it; the pointer goes down before the click that
  // reads it.
  const pressedAt = useRef({ x: 0, y: 0 });

  // Sets false, not null, so the extras stay mounted after their first opening. The scroll goes
  // back to 0 to bring the usual controls into sight again.
  function collapse(): void {
    setExpanded(false);
    if (bar.current) bar.current.scrollLeft = 0;
    onCollapse?.();
  }

  // An effect event reads the latest onCollapse, so a new callback from the parent does not
  // restart the observer below.
  const leave = useEffectEvent(collapse);
  useEffect(() => {
    if (!expanded || !bar.current) return;
    return watchOnScreen(bar.current, ({ isIntersecting }) => {
      if (!isIntersecting) leave();
    });
  }, [expanded]);

  /** On the narrowest phones the last of them lie beyond the edge. */
  function showExtras(event: TransitionEvent): void {
    // Transitions of the children bubble up to here as well; only the container's own end counts,
    // and only when it opened.
    const hasOpened = expanded && event.target === event.currentTarget;
    if (hasOpened && bar.current) bar.current.scrollLeft = bar.current.scrollWidth;
  }

  // A press that moved 6 across and 8 down went 10 pixels and is ignored; 3 and 4 make 5 and
  // count. Clicks from the keyboard have a detail of 0 and skip the test, as their coordinates say
  // nothing about a slide.
  function press(x: number, y: number, isPointer: boolean): void {
    // A finger that slid over the button wanted to scroll.
    if (isPointer && Math.hypot(x - pressedAt.current.x, y - pressedAt.current.y) > 8) return;
    if (expanded) collapse();
    else setExpanded(true);
  }

  function onKeyDown(event: KeyboardEvent): void {
    // The options' own menu closes first.
    if (event.key !== 'Escape' || event.defaultPrevented || !expanded) return;
    event.preventDefault();
    // Keeps the key from handlers further out, which might close something around the post too.
    event.stopPropagation();
    collapse();
    // The extras turn inert, so focus inside them would be lost.
    toggle.current?.focus();
  }

  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div
      ref={bar}
      data-interactive
      data-expanded={expanded === true}
      className="ql-post-dock"
      onKeyDown={onKeyDown}
    >
      <div className="ql-post-dock-usual">
        {like}
        {comments}
        {repost}
      </div>
      <button
        ref={toggle}
        type="button"
        aria-label={expanded ? 'Richiudi azioni del post' : 'Altre azioni del post'}
        aria-expanded={expanded === true}
        aria-controls={extras}
        className="ql-press ql-post-tool ql-post-dock-toggle"
        onPointerDown={({ clientX: x, clientY: y }) => {
          pressedAt.current = { x, y };
        }}
        onClick={({ clientX, clientY, detail }) => press(clientX, clientY, detail > 0)}
      >
        <NextIcon />
      </button>
      <div
        id={extras}
        inert={!expanded}
        className="ql-post-dock-extras"
        onTransitionEnd={showExtras}
      >
        {expanded !== null && (
          <>
            {share}
            {save}
            {options}
          </>
        )}
      </div>
    </div>
  );
}
