"""Learns to find a board in a picture: what part of the board every place of the picture shows.

    python3 grid.py OUTPUT MINUTES WORKERS TRAINING_FOLDER… -- CHECKED_FOLDER

The same network looks twice: at the whole picture, then at the board as the first look found it.
"""

import numpy as np
import torch
from torch import nn
from torch.nn.functional import binary_cross_entropy_with_logits, grid_sample, interpolate, smooth_l1_loss

from pieces import convolution
from prepare import VIEW, homography
from training import shares, some_of, train

SIDE = 256
PLACES = 32
# In the second look a square of the board has this many pixels.
UNIT = 21
PICTURES_A_STEP = 16
CORNERS = np.array([(0, 0), (8, 0), (8, 9), (0, 9)], float)
STRAIGHT = (CORNERS - (4, 4.5)) * UNIT + SIDE / 2


class Grid(nn.Module):
    """Answers for each place the column and row of the board, from its middle, and whether it is on the board."""

    def __init__(self):
        super().__init__()
        self.near = nn.Sequential(convolution(3, 16, 3, 2), convolution(16, 32, 3, 2), convolution(32, 48, 3, 2))
        self.far = nn.Sequential(convolution(48, 96, 3, 2), *[far(96, step) for step in (1, 2, 4, 2)])
        self.back = convolution(96, 48, 1, 1)
        self.answer = nn.Sequential(convolution(48, 48, 3, 1), nn.Conv2d(48, 3, 1))

    def forward(self, x):
        near = self.near(x / 64 - 2)
        return self.answer(near + interpolate(self.back(self.far(near)), scale_factor=2))


def far(width, step):
    return nn.Sequential(
        nn.Conv2d(width, width, 3, 1, step, step, bias=False), nn.BatchNorm2d(width), nn.ReLU(True)
    )


def whole_view(size):
    """The picture in the upper left corner, as large as it fits."""
    scale = SIDE / max(size)
    return np.diag([1 / scale, 1 / scale, 1])


def training_view(size, corners, has_board):
    """From a view's pixels to the picture's: the board about as the first look finds it, or all; and if a board is there."""
    if not has_board and np.random.rand() < 0.3:
        corners = CORNERS * max(size) * np.random.uniform(0.02, 0.11) + np.random.uniform(0, 0.2, 2) * size
    if np.random.rand() < 0.5:
        shaken = STRAIGHT + np.random.uniform(-0.5, 0.5, (4, 2)) * UNIT * np.random.rand()
        if np.random.rand() < 0.3:
            shaken = shaken + np.random.uniform(-1.3, 1.3, 2) * UNIT
        return homography(shaken, corners), has_board
    view = whole_view(size)
    if np.random.rand() < 0.25:
        # The server also looks at parts, in which a board may be cut off.
        view[:2, :2] *= np.random.uniform(0.35, 0.8)
        view[:2, 2] = np.random.uniform(-0.1, 0.6, 2) * size
    else:
        view[:2, :2] *= np.random.uniform(0.6, 1.2)
        if np.random.rand() < 0.6:
            view[:2, 2] = np.random.uniform(-30, 10, 2)
    # A board on its side counts as none: another look finds it, at the picture turned by a quarter.
    if is_upright(corners) and np.random.rand() < 0.1:
        return np.array([[0, 1, 0], [-1, 0, size[1]], [0, 0, 1]]) @ view, False
    return view, has_board


def is_upright(corners):
    """Neither this way nor turned by a quarter could a board between both be told."""
    right, down = corners[1] - corners[0]
    return abs(down) < 0.5 * right


def look(pictures, views):
    """What the network sees. Beyond the picture all is black."""
    y, x = np.mgrid[0:SIDE, 0:SIDE] + 0.5
    places = views @ np.stack([x.ravel(), y.ravel(), np.ones(SIDE * SIDE)])
    grid = (places[:, :2] / places[:, 2:]).transpose(0, 2, 1).reshape(-1, SIDE, SIDE, 2) / (VIEW / 2) - 1
    source = torch.from_numpy(pictures).float().permute(0, 3, 1, 2)
    return grid_sample(source, torch.from_numpy(grid.astype(np.float32)), align_corners=False)


def aims_of(views, corners, has_board):
    """The board's columns and rows at the middle of each place, and which places are on it."""
    y, x = (np.mgrid[0:PLACES, 0:PLACES] + 0.5) * (SIDE / PLACES)
    middle = np.stack([x.ravel(), y.ravel(), np.ones(PLACES * PLACES)])
    boards = [homography(four, CORNERS) @ view for view, four in zip(views, corners)]
    found = np.stack(boards) @ middle
    found = found[:, :2] / found[:, 2:] - np.array([4, 4.5])[:, None]
    inside = (np.abs(found[:, 0]) < 4.5) & (np.abs(found[:, 1]) < 5) & has_board[:, None]
    shape = (-1, PLACES, PLACES)
    return torch.from_numpy(found.astype(np.float32)).view(-1, 2, PLACES, PLACES), torch.from_numpy(inside).view(shape)


def disturb(seen):
    amount = len(seen)
    mixing = torch.eye(3) + 0.15 * torch.randn(amount, 3, 3)
    seen = torch.einsum("bij,bjyx->biyx", mixing, seen) + 20 * torch.randn(amount, 1, 1, 1)
    return (seen + torch.randn_like(seen) * 10 * torch.rand(amount, 1, 1, 1) ** 2).clamp(0, 255)


def fit(answer):
    """The homography from a view's pixels to the board that most places agree on."""
    column, row, sure = answer
    chosen = sure > 0
    if chosen.sum() < 20:
        return None
    y, x = np.nonzero(chosen)
    x, y = ((np.stack([x, y]) + 0.5) * (SIDE / PLACES) - SIDE / 2) / SIDE
    u, v = column[chosen], row[chosen]
    zero, one = np.zeros_like(x), np.ones_like(x)
    equations = np.stack(
        [np.stack([x, y, one, zero, zero, zero, -u * x, -u * y], -1), np.stack([zero, zero, zero, x, y, one, -v * x, -v * y], -1)], 1
    )
    aims = np.stack([u, v], 1)
    weights = one
    for _ in range(6):
        left = equations * weights[:, None, None]
        normal = np.einsum("nki,nkj->ij", left, equations) + 1e-6 * np.eye(8)
        found = np.linalg.solve(normal, np.einsum("nki,nk->i", left, aims))
        matrix = np.append(found, 1).reshape(3, 3)
        board = matrix @ np.stack([x, y, one])
        distance = np.hypot(board[0] / board[2] - u, board[1] / board[2] - v)
        weights = 1 / (1 + (distance / 0.15) ** 2) / board[2] ** 2
    to_middle = np.array([[1 / SIDE, 0, -0.5], [0, 1 / SIDE, -0.5], [0, 0, 1]])
    return np.array([[1, 0, 4], [0, 1, 4.5], [0, 0, 1]]) @ matrix @ to_middle


def find(network, picture, size):
    """Answers the corners in the picture after each look."""
    view = whole_view(size)
    looks = []
    for _ in range(2):
        answer = network(look(picture[None], view[None]))[0].numpy()
        board = fit(answer)
        if board is None:
            return looks
        corners = view @ np.linalg.inv(board) @ np.c_[CORNERS, np.ones(4)].T
        corners = (corners[:2] / corners[2]).T
        looks.append(corners)
        view = homography(STRAIGHT, corners)
    return looks


def load(folder):
    answers = np.load(f"{folder}/answers.npz")
    return np.load(f"{folder}/views.npy", mmap_mode="r"), answers["corners"], answers["sizes"], answers["kinds"] != "none"


def error_of_some(network, data, _):
    pictures, corners, sizes, has_board = data
    chosen = some_of(len(pictures), PICTURES_A_STEP)
    views, has_board = zip(*[training_view(*one) for one in zip(sizes[chosen], corners[chosen], has_board[chosen])])
    views = np.stack(views)
    aims, inside = aims_of(views, corners[chosen], np.array(has_board))
    with torch.autocast("cpu", torch.bfloat16):
        answer = network(disturb(look(pictures[chosen], views)))
    answer = answer.float()
    places = smooth_l1_loss(answer[:, :2], aims, beta=0.03, reduction="none").sum(1)
    is_there = binary_cross_entropy_with_logits(answer[:, 2], inside.float())
    return places[inside].sum() / (inside.sum() + 1) + is_there


def check(network, folder, amount=160):
    """How many grids lie within a tenth of a square, at every corner."""
    views, corners, sizes, _ = load(folder)
    kinds = np.load(f"{folder}/answers.npz")["kinds"][:amount]
    is_near = np.zeros(amount, bool)
    for i in range(amount):
        looks = find(network, views[i], sizes[i])
        unit = np.hypot(*(corners[i, 1] - corners[i, 0])) / 8
        is_near[i] = len(looks) == 2 and np.abs(looks[1] - corners[i]).max() < unit / 10
    return f"near  {shares(kinds, is_near)}"


if __name__ == "__main__":
    train(Grid, load, error_of_some, check)
