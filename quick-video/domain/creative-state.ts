import { emptyReferenceSet, type ReferenceSet } from './references.ts';
import { type IxuTemplate, ixuTemplates } from './templates.ts';
import {
  ADAPTIVE_RATIO,
  DURATION_SECONDS,
  easyVideoSpecializations,
  getEasyVideoRatioOptions,
  getEasyVideoResolutionLabel,
  type Specialization,
  type VideoMode,
} from './video-parameters.ts';

const WIDE_RATIO = '16/9';

/** The user's choices for the next video. They outlive every rebuild of the form, and are never stored. */
export class CreativeState {
  selectedIxuTemplate: IxuTemplate = ixuTemplates[0];
  easyVideoSpecialization: Specialization = 'product';
  easyVideoDurationSeconds = DURATION_SECONDS.max;
  easyVideoRatio = WIDE_RATIO;
  easyVideoResolution = '2K';
  /** The references as last converted, with their data URLs. */
  easyCreativeAssets: ReferenceSet = emptyReferenceSet();
  /** Whether a rewrite is under way; it goes on when the form is left. */
  rewriting = false;

  private readonly easyVideoPromptsBySpecialization: Record<Specialization, string> = { product: '', character: '' };

  /** The outline of the current purpose. */
  get easyVideoPrompt(): string {
    return this.easyVideoPromptsBySpecialization[this.easyVideoSpecialization];
  }

  get resolutionLabel(): string {
    return getEasyVideoResolutionLabel(this.easyVideoSpecialization, this.easyVideoResolution);
  }

  setEasyVideoPrompt(outline: string, specialization = this.easyVideoSpecialization): void {
    this.easyVideoPromptsBySpecialization[specialization] = outline;
  }

  /** `mode` is that of the new purpose's references. */
  switchSpecialization(specialization: Specialization, mode: VideoMode): void {
    const [, high] = easyVideoSpecializations[specialization].resolutions;
    this.easyVideoSpecialization = specialization;
    this.easyVideoResolution = high.value;
    this.easyVideoRatio = specialization === 'product' && mode === 'text' ? WIDE_RATIO : ADAPTIVE_RATIO;
  }

  /** Replaces a resolution or a ratio that the purpose does not offer in this mode by the first that it does. */
  fitParameters(mode: VideoMode): void {
    const { resolutions } = easyVideoSpecializations[this.easyVideoSpecialization];
    if (!resolutions.some(({ value }) => value === this.easyVideoResolution)) {
      this.easyVideoResolution = resolutions[0].value;
    }
    const ratios = getEasyVideoRatioOptions(this.easyVideoSpecialization, mode);
    if (!ratios.includes(this.easyVideoRatio)) this.easyVideoRatio = ratios[0];
  }
}

/** The one state of this page life. */
export const creative = new CreativeState();
