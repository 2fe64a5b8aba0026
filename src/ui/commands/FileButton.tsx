import { type ComponentProps, useRef } from 'react';
import { Button, type ButtonProps } from './Button.tsx';
import { UploadIcon } from '#ui/icons.ts';

interface FileButtonProps
  extends Omit<ButtonProps, 'onClick'>,
    Pick<ComponentProps<'input'>, 'accept' | 'capture'> {
  multiple?: boolean;
  /** Called with at least one file; the same file can be chosen again. */
  onFiles(files: File[]): void;
}

/** Opens the device's file or photo picker. */
export function FileButton({ accept, capture, multiple, onFiles, ...props }: FileButtonProps) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <>
      <Button icon={UploadIcon} {...props} onClick={() => input.current?.click()} />
      <input
        ref={input}
        type="file"
        hidden
        {...{ accept, capture, multiple }}
        onChange={({ target }) => {
          const files = [...(target.files ?? [])];
          target.value = '';
          if (files.length > 0) onFiles(files);
        }}
      />
    </>
  );
}
