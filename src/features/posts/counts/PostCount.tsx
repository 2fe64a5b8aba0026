import { displayCount } from '#core/display/format.ts';
import { rollCount } from './countRoll.controller.ts';

interface PostCountProps {
  /** Anything but a count shows as a dash. */
  value: unknown;
  /** Whose count it is: the number of something else appears without rolling. */
  scopeKey: unknown;
}

const shown = new WeakMap<Element, PostCountProps>();

function follow(element: HTMLElement, now: PostCountProps): void {
  const before = shown.get(element);
  shown.set(element, now);
  if (before && before.scopeKey === now.scopeKey && before.value !== now.value) {
    rollCount(element, before.value, now.value);
  }
}

/** A number under a post. It has no hooks, since a long feed holds hundreds of them. */
export function PostCount(props: PostCountProps) {
  const text = displayCount(props.value);
  return (
    <span
      ref={(element) => {
        if (element) follow(element, props);
      }}
      className="ql-post-count"
      title={Number.isSafeInteger(props.value) ? String(props.value) : undefined}
      style={text.length > 5 ? { fontSize: 10 } : undefined}
    >
      <span data-count-current>{text}</span>
    </span>
  );
}
