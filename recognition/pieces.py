"""Learns to tell the pieces on the 90 squares of a board.

    python3 pieces.py OUTPUT MINUTES WORKERS TRAINING_FOLDER… -- CHECKED_FOLDER

One small network looks at each square; then every square looks at all others, since equal pieces look alike, and
what tells the sides is the same on the whole board.
"""

import numpy as np
import torch
from torch import nn
from torch.nn.functional import cross_entropy, grid_sample, interpolate

from prepare import BOARD_SIZE, KEPT_PIXELS, PIECES, PIXELS_A_SQUARE, RIM, Boards
from training import shares, some_of, train

# More than a square: what is thick and carelessly laid reaches beyond its own.
SQUARE = 60
# What the convolutions leave of it: they take every third place, then twice every other.
LAST_SIDE = SQUARE // 12
WIDTH = 128
KINDS = 15
BOARDS_A_STEP = 24
# Random numbers are slow to draw: parts of these serve again and again.
GRAIN = 12 * torch.randn(1_000_000)


def convolution(inputs, outputs, size, stride):
    return nn.Sequential(
        nn.Conv2d(inputs, outputs, size, stride, size // 2, bias=False), nn.BatchNorm2d(outputs), nn.ReLU(True)
    )


class Second(nn.Module):
    """Looks once more at the same places, and adds what it finds."""

    def __init__(self, width):
        super().__init__()
        self.found = convolution(width, width, 3, 1)

    def forward(self, x):
        return x + self.found(x)


class Mixing(nn.Module):
    """Each square asks all others, then thinks for itself."""

    HEADS = 4

    def __init__(self):
        super().__init__()
        self.before, self.after = nn.LayerNorm(WIDTH), nn.LayerNorm(WIDTH)
        self.ask = nn.Linear(WIDTH, 3 * WIDTH)
        self.take = nn.Linear(WIDTH, WIDTH)
        self.think = nn.Sequential(nn.Linear(WIDTH, 2 * WIDTH), nn.ReLU(True), nn.Linear(2 * WIDTH, WIDTH))

    def forward(self, x):
        boards, squares, _ = x.shape
        parts = self.ask(self.before(x)).view(boards, squares, 3, self.HEADS, -1).permute(2, 0, 3, 1, 4)
        query, key, value = parts
        shares = (query @ key.transpose(2, 3) / query.shape[-1] ** 0.5).softmax(-1)
        x = x + self.take((shares @ value).transpose(1, 2).reshape(boards, squares, WIDTH))
        return x + self.think(self.after(x))


class Pieces(nn.Module):
    def __init__(self):
        super().__init__()
        self.look = nn.Sequential(
            convolution(3, 48, 7, 3),
            convolution(48, 64, 3, 2),
            convolution(64, 64, 3, 1),
            Second(64),
            convolution(64, 128, 3, 2),
            Second(128),
            Second(128),
            nn.Flatten(),
            nn.Linear(128 * LAST_SIDE**2, WIDTH),
        )
        self.first_guess = nn.Linear(WIDTH, KINDS)
        self.places = nn.Parameter(torch.zeros(90, WIDTH))
        self.mixings = nn.ModuleList([Mixing(), Mixing(), Mixing()])
        self.last = nn.LayerNorm(WIDTH)
        self.answer = nn.Linear(WIDTH, KINDS)

    def convolutions(self):
        return [layer.found if isinstance(layer, Second) else layer for layer in self.look[:-2]]

    def forward(self, squares, places):
        boards, amount = places.shape
        seen = self.look(squares.flatten(0, 1)).view(boards, amount, WIDTH)
        x = seen + self.places[places]
        for mixing in self.mixings:
            x = mixing(x)
        return self.answer(self.last(x)), self.first_guess(seen.relu())


def even_out(squares):
    """Dim and pale pictures look like others."""
    mean = squares.mean((1, 2, 3, 4), keepdim=True)
    return (squares - mean) / (squares.std((1, 2, 3, 4), keepdim=True) + 8)


def cut(boards, places, shift=0.0, size=0.0, turn=0.0, quarters=0, bend=0.0):
    """
    The pictures of some squares of each board; in training as if the grid had been found a little wrong. `quarters`
    tells how often each is turned by a quarter.
    """
    amount, chosen = places.shape
    around = lambda most, *shape: (torch.rand(*shape) * 2 - 1) * most
    steps = (torch.arange(SQUARE) + 0.5 - SQUARE / 2) / PIXELS_A_SQUARE
    angle, scale = around(turn, amount, 1, 1, 1) + np.pi / 2 * quarters, 1 + around(size, amount, 1, 1, 1, 2)
    right, down = steps.view(1, 1, 1, -1), steps.view(1, 1, -1, 1)
    if bend > 0:
        # As characters of other fonts are wider here and narrower there.
        few = bend * torch.randn(amount, 2, 5, 5) * (torch.rand(amount, 1, 1, 1) < 0.5)
        bent = interpolate(few, size=SQUARE, mode="bicubic", align_corners=True)
        right, down = right + bent[:, :1], down + bent[:, 1:]
    window = torch.stack([right * angle.cos() - down * angle.sin(), right * angle.sin() + down * angle.cos()], -1)
    middles = torch.from_numpy(np.stack([places % 9, places // 9], -1)).float()
    middles = middles + around(shift, amount, 1, 2) + around(shift / 2, amount, chosen, 2)
    found = (middles.view(amount, chosen, 1, 1, 2) + scale * window + RIM) * KEPT_PIXELS
    grid = 2 * found / torch.tensor(BOARD_SIZE[::-1]) - 1
    source = torch.from_numpy(np.array(boards)).float().permute(0, 3, 1, 2)
    seen = grid_sample(source, grid.flatten(1, 2), padding_mode="border", align_corners=False)
    return seen.view(amount, 3, chosen, SQUARE, SQUARE).transpose(1, 2)


def disturb(squares):
    """Sometimes other colours, less sharp or grainy, and some squares hidden."""
    boards = squares.shape[0]
    if torch.rand(()) < 0.25:
        # As from a video, or from far away.
        small = interpolate(squares.flatten(0, 1), size=np.random.randint(SQUARE // 3, SQUARE), mode="area")
        squares = interpolate(small, size=SQUARE, mode="bilinear").view_as(squares)
    if torch.rand(()) < 0.25:
        exponents = 2 ** (torch.rand(boards, 1, 1, 1, 1) * 2 - 1)
        squares = 255 * (squares.clamp(0, 255) / 255) ** exponents
    if torch.rand(()) < 0.5:
        mixing = torch.eye(3) + 0.15 * torch.randn(boards, 1, 3, 3)
        squares = (mixing @ squares.flatten(3)).view_as(squares)
    if torch.rand(()) < 0.35:
        soft = nn.functional.avg_pool2d(squares.flatten(0, 1), 3, 1, 1, count_include_pad=False)
        # Many cameras sharpen what they see.
        share = torch.rand(boards, 1, 1, 1, 1) * 2.5 - 1.5
        squares = squares * (1 - share) + soft.view_as(squares) * share
    if torch.rand(()) < 0.3:
        # Thinner or thicker strokes.
        sign = 1 if torch.rand(()) < 0.5 else -1
        grown = sign * nn.functional.max_pool2d(sign * squares.flatten(0, 1), 3, 1, 1)
        squares = torch.lerp(squares, grown.view_as(squares), 0.7 * torch.rand(boards, 1, 1, 1, 1))
    if torch.rand(()) < 0.5:
        start = torch.randint(len(GRAIN) - squares[0].numel(), (1,)).item()
        grain = GRAIN[start : start + squares[0].numel()].view(squares.shape[1:])
        squares = torch.addcmul(squares, grain, torch.rand(boards, 1, 1, 1, 1))
    hidden = torch.rand(*squares.shape[:2], 1, 1, 1) < 0.02
    return torch.where(hidden, squares.mean((1, 2, 3, 4), keepdim=True), squares)


def load(folder):
    answers = np.load(f"{folder}/answers.npz")
    has_board = answers["kinds"] != "none"
    # What shows no board takes no room.
    boards = Boards(folder, np.unique(answers["starts"]))
    return boards, answers["pieces"][has_board], answers["kinds"][has_board]


def choose(pieces, amount):
    """All pieces of each board and some of the empty squares, from which there is less to learn."""
    order = (pieces == 0) + np.random.rand(*pieces.shape)
    return np.sort(order.argsort(1)[:, :amount], 1)


def quarter_turns(kinds, amount):
    """Pieces of real boards lie any way: half of these boards have each square turned on its own."""
    is_loose = (kinds == "set") & (np.random.rand(len(kinds)) < 0.5)
    return torch.from_numpy(np.random.randint(0, 4, (len(kinds), amount, 1, 1)) * is_loose[:, None, None, None]).float()


def error_of_some(network, data, done):
    boards, pieces, kinds = data
    chosen = some_of(len(pieces), BOARDS_A_STEP)
    places = choose(pieces[chosen], 45 if done < 0.75 else 90)
    quarters = quarter_turns(kinds[chosen], places.shape[1])
    seen = even_out(disturb(cut(boards[chosen], places, 0.09, 0.07, 0.06, quarters, 0.02)))
    with torch.autocast("cpu", torch.bfloat16):
        answers = network(seen, torch.from_numpy(places))
    aims = torch.from_numpy(np.take_along_axis(pieces[chosen], places, 1)).flatten()
    weights = torch.ones(KINDS)
    weights[0] = 0.4
    # Chariots, horses and cannons are the likest, when they are small and turned.
    weights[[PIECES.index(piece) for piece in "RNCrnc"]] = 1.5
    last, first = [cross_entropy(answer.float().flatten(0, 1), aims, weights) for answer in answers]
    return last + 0.5 * first


def check(network, folder, amount=160):
    boards, pieces, kinds = [part[:amount] for part in load(folder)]
    wrong = []
    for i in range(0, len(pieces), 50):
        places = np.tile(np.arange(90), (len(pieces[i : i + 50]), 1))
        seen = even_out(cut(boards[i : i + 50], places, 0.03))
        answers, _ = network(seen, torch.from_numpy(places))
        wrong.append((answers.argmax(-1).numpy() != pieces[i : i + 50]).sum(1))
    wrong = np.concatenate(wrong)
    return f"right  {shares(kinds, wrong == 0)}\nat most two squares wrong  {shares(kinds, wrong < 3)}"


if __name__ == "__main__":
    train(Pieces, load, error_of_some, check)
