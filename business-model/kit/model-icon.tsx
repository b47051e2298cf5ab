/*
 * Draws the icon for a project's model type. The table must cover each `ModelType` to compile,
 * while a string for which the lookup yields nothing gets `Box`.
 */
import { Box, Layers3, type LucideIcon, Network, Sun, Users, WalletCards } from 'lucide-react';
import type { ModelType } from '../domain/project.ts';
import { entryOf } from '../domain/tables.ts';

const modelIcons: Record<ModelType, LucideIcon> = {
  experience_partner: Users,
  health_community: Sun,
  binary_network: Network,
  channel_project: Layers3,
  merchant_points: WalletCards,
};

export function ModelIcon({ type }: { type: string }) {
  const Icon = entryOf(modelIcons, type) ?? Box;
  return (
    <span className="model-icon">
      <Icon size={20} />
    </span>
  );
}
