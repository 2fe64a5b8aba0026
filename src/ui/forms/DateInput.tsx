import { type ComponentProps, useImperativeHandle, useLayoutEffect, useRef } from 'react';

/** The control of dates and times. While only parts of one are there, its value is empty. */
export function DateInput({ ref, ...props }: ComponentProps<'input'>) {
  const input = useRef<HTMLInputElement>(null);
  useImperativeHandle(ref, () => input.current!, []);

  useLayoutEffect(() => {
    const element = input.current!;
    // By this property React repeats each value in the attribute. Once that is emptied Firefox drops
    // all parts: 31/01 could not become 28/02, which passes through 31/02.
    Object.defineProperty(element, 'defaultValue', {
      configurable: true,
      get: () => element.getAttribute('value'),
      set(value: string) {
        if (value) element.setAttribute('value', value);
      },
    });
  }, []);

  /** For Safari's look of an empty field; the attribute `value` keeps the last date. */
  function markEmpty(): void {
    const { value, validity } = input.current!;
    input.current!.toggleAttribute('data-empty', value === '' && !validity.badInput);
  }
  useLayoutEffect(markEmpty);

  return <input {...props} ref={input} onInputCapture={markEmpty} onBlurCapture={markEmpty} />;
}
