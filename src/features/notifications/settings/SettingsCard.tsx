import { type ReactNode, useId } from 'react';
import { Card } from '#ui/surfaces/Card.tsx';

interface SettingsCardProps {
  title: string;
  text?: string;
  level?: 2 | 3;
  children?: ReactNode;
}

export function SettingsCard({ title, text, level = 3, children }: SettingsCardProps) {
  const id = useId();
  const Heading = `h${level}` as const;
  return (
    <Card as="section" aria-labelledby={id} className="flex flex-col gap-3">
      <div>
        <Heading id={id} className="text-base font-semibold">
          {title}
        </Heading>
        {text && <p className="mt-0.5 text-pretty text-muted">{text}</p>}
      </div>
      {children}
    </Card>
  );
}
