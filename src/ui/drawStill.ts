import type { ReactElement, ReactNode } from 'react';
import { Fragment } from 'react/jsx-runtime';

type Props = Record<string, unknown> & { children?: ReactNode; style?: object };

const svg = 'http://www.w3.org/2000/svg';

/**
 * Draws components once, without React, whose code a phone takes longer to start than to draw a
 * whole page. Nothing in the result changes or answers: no component may use a hook, and handlers
 * are left out. Returns what undoes the work of its `ref` functions.
 */
export function drawStill(content: ReactNode, place: Element): () => void {
  const attach: (() => unknown)[] = [];

  function draw(node: ReactNode, parent: Element): void {
    if (node === null || node === undefined || typeof node === 'boolean') return;
    if (typeof node !== 'object') return parent.append(String(node));
    if (Array.isArray(node)) return node.forEach((child: ReactNode) => draw(child, parent));
    const { type, props } = node as ReactElement<Props>;
    if (type === Fragment) return draw(props.children, parent);
    if (typeof type !== 'string') return draw((type as (props: Props) => ReactNode)(props), parent);

    const isShape = type === 'svg' || parent.namespaceURI === svg;
    const element = isShape ? document.createElementNS(svg, type) : document.createElement(type);
    const { children, ref, style, ...attributes } = props;
    for (const name in attributes) setAttribute(element, name, attributes[name]);
    if (style) setStyle(element, style);
    if (typeof ref === 'function') attach.push(() => ref(element));
    draw(children, element);
    parent.append(element);
  }

  draw(content, place);
  const ends = attach.map((run) => run());
  return () => {
    for (const end of ends) if (typeof end === 'function') end();
  };
}

function setAttribute(element: Element, name: string, value: unknown): void {
  if (typeof value === 'boolean' && !/^(?:aria|data)-/.test(name)) {
    element.toggleAttribute(name, value);
  } else if (typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean') {
    element.setAttribute(name === 'className' ? 'class' : name, String(value));
  }
}

/** A number stands for itself where the property takes one, and for pixels elsewhere. */
function setStyle({ style }: HTMLElement | SVGElement, values: object): void {
  for (const [name, value] of Object.entries(values)) {
    Reflect.set(style, name, value ?? '');
    if (typeof value === 'number' && !Reflect.get(style, name)) {
      Reflect.set(style, name, `${value}px`);
    }
  }
}
