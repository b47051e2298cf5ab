import { creative } from '../../domain/creative-state.ts';
import { removeForeignMentions } from '../../domain/mentions.ts';
import { getReferenceNames, type ReferenceSet } from '../../domain/references.ts';
import { SPECIALIZATIONS, type Specialization } from '../../domain/video-parameters.ts';
import { part } from '../elements.ts';
import { OutlineField } from './outline-field.ts';

/** What the sections of one build of the form share. It is dropped, with its references, at the next build. */
export class CreativeForm {
  readonly outline: OutlineField;

  constructor(
    readonly root: Element,
    readonly selectedBySpecialization: Record<Specialization, ReferenceSet>,
    private readonly redraw: (form: CreativeForm) => void,
  ) {
    this.outline = new OutlineField(part<HTMLTextAreaElement>(root, '[data-creative-outline]'));
  }

  /** The references of the current purpose. */
  get selected(): ReferenceSet {
    return this.selectedBySpecialization[creative.easyVideoSpecialization];
  }

  /** The mentions of both purposes. */
  get knownMentions(): string[] {
    return SPECIALIZATIONS.flatMap((specialization) => this.mentionsOf(specialization));
  }

  private mentionsOf(specialization: Specialization): string[] {
    return getReferenceNames(this.selectedBySpecialization[specialization].image, specialization);
  }

  sanitizePromptForSpecialization(text: string, specialization = creative.easyVideoSpecialization): string {
    return removeForeignMentions(text, this.mentionsOf(specialization), this.knownMentions);
  }

  referencesChanged(): void {
    this.redraw(this);
  }
}
